import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { formatInstant } from 'app/core/time/instant'
import { RawData, RawDataType } from 'app/models/vehicle/RawData'
import { deleteModels, findModels } from './queries'
import { insertModels } from './records'

/** Returns the number of records. */
export function saveRawData(records: readonly RawData[]) {
  for (const { deviceId } of records) assert(deviceId !== null, 'rawData.deviceId is required')
  return insertModels(records)
}

export function getRawDataByTime(
  deviceId: number,
  from: Temporal.Instant,
  to: Temporal.Instant,
  type?: string | null,
  isDescending = false,
) {
  const query = findModels(RawData)
    .filter('deviceId = @deviceId', [deviceId])
    .filter('time >= @fromTime', [formatInstant(from)])
    .filter('time <= @toTime', [formatInstant(to)])
    .orderBy(isDescending ? 'time DESC' : 'time ASC')
  return type ? query.filter('type = @type', [type]) : query
}

/** Returns the first record after the last motion, or the last one in motion if none follows. */
export function findLastStop(
  deviceId: number,
  from: Temporal.Instant,
  to: Temporal.Instant,
): StorageOperation<RawData | null> {
  return async tx => {
    const findFirst = (start: Temporal.Instant, condition: string, isDescending = false) =>
      getRawDataByTime(deviceId, start, to, null, isDescending)
        .filter(`type <> '${RawDataType.GPSLoss}'`)
        .filter(condition)
        .first()(tx)
    const moving = await findFirst(from, isMoving, true)
    if (!moving?.time) return null
    return (await findFirst(moving.time, `NOT ${isMoving}`)) ?? moving
  }
}

// Some modules don't report the speed, only whether the vehicle is moving.
const isMoving = '(coalesce(speed, 0) <> 0 OR coalesce(inMotion, 0))'

export function getRawDataRecordsSinceId(deviceId: number, id: number, limit: number) {
  return findModels(RawData)
    .filter('deviceId = @deviceId AND id > @id', [deviceId, id])
    .orderBy('id ASC')
    .limit(limit)
}

/** Returns 0 if there are no records. */
export function getLastRawDataId(): StorageOperation<number> {
  return async tx => {
    const result = await tx.executeSql<{ id: number | null }>('SELECT max(id) AS id FROM rawData')
    return result.scalar('id') ?? 0
  }
}

/** Deletes records that are older than both the given ID and the given time, up to the limit. */
export function deleteRawDataBefore(
  deviceId: number,
  id: number | null,
  maxTime: Temporal.Instant,
  limit: number,
) {
  return deleteModels(RawData).filter(`id IN (${oldIdsSql})`, [
    deviceId,
    id,
    formatInstant(maxTime),
    limit,
  ])
}

// Without the "+", SQLite would go through all records up to the ID, not only through the old ones.
const oldIdsSql = `SELECT id FROM rawData
  WHERE deviceId = @deviceId AND +id < @id AND time < @maxTime LIMIT @limit`
