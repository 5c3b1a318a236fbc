import { KmToMiles } from 'app/core/units'
import type { RawData } from './RawData'
import type { Vehicle } from './Vehicle'

/** The time and the instruments when the engine started, which is the start of a trip. */
export type TripStart = Pick<Vehicle, 'startTime' | 'startOdometer' | 'startHours'>

/**
 * Converts a module's record to the readings in the log. If the record doesn't show how long the
 * engine has run on this trip, it counts as running from its start until `runningUntil`.
 */
export function getReadings(
  { odometer, engineHours, tripDistance, tripEngineHours }: RawData,
  { startTime, startOdometer, startHours }: TripStart,
  runningUntil: Temporal.Instant | null,
) {
  const measuredHours = subtract(engineHours, startHours)
  const passedHours = runningUntil && startTime?.until(runningUntil).total('hours')
  const tripHours = measuredHours && measuredHours > 0 ? measuredHours : (passedHours ?? null)
  return {
    vehicleMiles: toWholeMiles(odometer),
    engineHours: toTenths(engineHours),
    tripVehicleMiles: toWholeMiles(tripDistance ?? subtract(odometer, startOdometer)),
    tripEngineHours: toTenths(tripEngineHours ?? tripHours),
  }
}

/**
 * Like `getReadings`, for a live record. While the engine is off, the time that passes doesn't count
 * as engine hours.
 */
export function getLiveReadings(record: RawData, vehicle: Vehicle, time: Temporal.Instant) {
  if (record.engineRunning !== false) return getReadings(record, vehicle, time)
  const readings = getReadings(record, vehicle, null)
  const tripEngineHours = readings.tripEngineHours ?? vehicle.tripEngineHours ?? 0
  return { ...readings, tripEngineHours }
}

export const toWholeMiles = (km: number | null) => km && Math.round(km * KmToMiles)
export const toTenths = (hours: number | null) => hours && Math.round(hours * 10) / 10

/** Returns null if a reading is missing. Modules report 0 until they hear from the engine. */
const subtract = (value: number | null, start: number | null) =>
  value && start ? value - start : null
