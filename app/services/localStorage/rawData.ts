import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { formatInstant } from 'app/core/time/instant'
import { RawData, RawDataType } from 'app/models/vehicle/RawData'
import { deleteModels, findModels } from './queries'
import { insertModels } from './records'

/** Gives the number of records. */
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

/** The first record of a vehicle at rest after its last motion; that of the motion if none follows. */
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

// Some modules tell no speed, but whether the vehicle moves.
const isMoving = '(coalesce(speed, 0) <> 0 OR coalesce(inMotion, 0))'

export function getRawDataRecordsSinceId(deviceId: number, id: number, limit: number) {
  return findModels(RawData)
    .filter('deviceId = @deviceId AND id > @id', [deviceId, id])
    .orderBy('id ASC')
    .limit(limit)
}

/** 0 when there is none. */
export function getLastRawDataId(): StorageOperation<number> {
  return async tx => {
    const result = await tx.executeSql<{ id: number | null }>('SELECT max(id) AS id FROM rawData')
    return result.scalar('id') ?? 0
  }
}

/** Deletes what is older than both, the record of that id and the time, but only so many records. */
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

// The "+" keeps SQLite from going through all records up to the id instead of the old ones.
const oldIdsSql = `SELECT id FROM rawData
  WHERE deviceId = @deviceId AND +id < @id AND time < @maxTime LIMIT @limit`
