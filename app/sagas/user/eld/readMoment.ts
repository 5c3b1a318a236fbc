import { call, getServices } from 'app/core/tasks'
import type { RawData } from 'app/models/ModelRegistry'
import { getReadings } from 'app/models/vehicle/readings'
import { toPosition } from './positions'
import type { Moment } from './recordStatusAt'

/** So long what is known of the vehicle's place goes for a record. */
const longestWaitMs = 15_000

/** Whether a record tells of a moment that has passed. */
export const isLate = ({ receivedAt }: RawData) =>
  receivedAt !== null && Date.now() - receivedAt.epochMilliseconds > longestWaitMs

/**
 * How things stood when the module made the record. On a full phone that can be long ago, and after the
 * begin of a connection nothing else has told yet where the vehicle is.
 */
export function* readMoment(record: RawData) {
  const { geodb, getState } = yield* getServices()
  const { eld, vehicle } = getState()
  const { gpsLat, gpsLon } = record
  const time = record.time!
  const moment: Moment = {
    time,
    vehicle: vehicle?.clone(getReadings(record, vehicle, time)) ?? null,
    eld,
  }
  if (!gpsLat || !gpsLon || !(isLate(record) || eld.latitude === 'X')) return moment
  const { latitude, longitude } = toPosition(gpsLat, gpsLon)
  const locationDescription = yield* call(() => geodb.findGeoLocation(latitude!, longitude!))
  const place = { latitude: latitude!, longitude: longitude!, locationDescription }
  return { ...moment, eld: { ...eld, ...place, kmSinceLastFix: null } }
}
