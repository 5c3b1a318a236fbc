import { call, getServices } from 'app/core/tasks'
import type { RawData } from 'app/models/ModelRegistry'
import { getLiveReadings } from 'app/models/vehicle/readings'
import { toPosition } from './positions'
import type { RecordContext } from './recordStatusAt'

/** Up to this age, a record gets the truck's current position. */
const longestWaitMs = 15_000

/** Returns true if the record arrived a while ago and had to wait. */
export const isLate = ({ receivedAt }: RawData) =>
  receivedAt !== null && Date.now() - receivedAt.epochMilliseconds > longestWaitMs

/**
 * Returns the truck's state when the module made the record. If the phone's storage was full, that
 * can be long ago. Right after a connection starts, only the record shows where the truck is.
 */
export function* readRecordContext(record: RawData) {
  const { geodb, getState } = yield* getServices()
  const { eld, vehicle } = getState()
  const { gpsLat, gpsLon } = record
  const time = record.time!
  const context: RecordContext = {
    time,
    vehicle: vehicle?.clone(getLiveReadings(record, vehicle, time)) ?? null,
    eld,
  }
  if (!gpsLat || !gpsLon || !(isLate(record) || eld.latitude === 'X')) return context
  const { latitude, longitude } = toPosition(gpsLat, gpsLon)
  const locationDescription = yield* call(() => geodb.findGeoLocation(latitude!, longitude!))
  const place = { latitude: latitude!, longitude: longitude!, locationDescription }
  return { ...context, eld: { ...eld, ...place, kmSinceLastFix: null } }
}
