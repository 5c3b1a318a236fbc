import { updateVehicleStartupData } from 'app/actions/vehicle'
import { call, getServices, mapInSlices, put, putResolve } from 'app/core/tasks'
import { getCorrection, toLogTime, withLogTime } from 'app/models/log/logClock'
import { hasRightTime, RecordWalk } from 'app/models/log/storedRecords'
import type { ELDEvent, RawData } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import type { GeoDatabase } from 'app/services/GeoDatabase'
import { findEngineStartRecord } from './findEngineStartRecord'
import type { RecordTransfer } from './ptRawData'

/** What the records of a transfer show. */
export interface Findings {
  walk: RecordWalk
  /** When the module was asked for its records, in log time. */
  now: Temporal.Instant
  getPlace(event: ELDEvent): string
}

const { GPSLoss } = RawDataType
const nearDegrees = 0.01

export function* retrace(recordTransfer: RecordTransfer): Generator<unknown, Findings> {
  const { geodb, getState } = yield* getServices()
  const { clock, device, disconnectTime, vehicle } = recordTransfer
  const now = toLogTime(clock, recordTransfer.beganAt)
  const records = joinRecords(recordTransfer)
  const first = records.find(record => record.type !== GPSLoss && hasRightTime(record))
  const start = first?.engineRunning
    ? yield* putResolve(findEngineStartRecord(device.id!, first))
    : null
  const milliseconds = getCorrection(clock)
  const engineStart = start && { ...start, time: start.time!.add({ milliseconds }) }
  const { all: logs } = getState().dailyLogs
  const walk = new RecordWalk({ vehicle, engineStart, disconnectTime, logs })
  yield* mapInSlices(records, record =>
    walk.take(hasRightTime(record) ? withLogTime(clock, record) : record),
  )
  const hasEnded = walk.end(now)
  const { startTime, startOdometer, startHours } = walk.tripStart
  if (startTime && !hasEnded)
    yield* put(updateVehicleStartupData(startTime, startOdometer, startHours))

  const events = [
    walk.firstEnd,
    ...walk.blocks.flatMap(block => block.events),
    ...walk.events,
    walk.createOnDuty(now),
  ].filter(event => event !== null)
  const places = yield* call(findPlaces, events, geodb)
  return { walk, now, getPlace: event => places.get(toKey(event)) ?? '' }
}

function joinRecords({ device, earlierRecords, records }: RecordTransfer) {
  const own = records.filter(({ deviceId }) => deviceId === device.id)
  if (earlierRecords.length === 0) return own
  // The records may come from two connections, so they can be out of order.
  const getTime = ({ time }: RawData) => time?.epochMilliseconds ?? 0
  return [...earlierRecords, ...own].sort((a, b) => getTime(a) - getTime(b))
}

/**
 * Looks up the place of each event. Consecutive events that are near each other share a
 * description.
 */
async function findPlaces(events: readonly ELDEvent[], geodb: GeoDatabase) {
  const places = new Map<string, string>()
  let last = { latitude: Number.NaN, longitude: Number.NaN, description: '' }
  for (const event of events) {
    const { latitude, longitude } = event
    if (typeof latitude !== 'number' || typeof longitude !== 'number') continue
    const distance = Math.max(
      Math.abs(latitude - last.latitude),
      Math.abs(longitude - last.longitude),
    )
    if (!(distance <= nearDegrees)) {
      const description = await geodb.findGeoLocation(latitude, longitude)
      last = { latitude, longitude, description }
    }
    places.set(toKey(event), last.description)
  }
  return places
}

const toKey = ({ latitude, longitude }: ELDEvent) => `${latitude} ${longitude}`
