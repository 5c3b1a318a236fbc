import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import type { DailyLogVehicle } from 'app/models/log/DailyLogParts'
import type { DailyLog } from 'app/models/ModelRegistry'

const logger = getLogger('app.models.log.dailyLogUtils')

/**
 * Returns the vehicle of the log's last event up to a time, or the candidate if it was used after
 * that event.
 */
export function retrieveLatestVehicleInstanceId(
  time: Temporal.Instant,
  log: DailyLog,
  candidateId: string | null = null,
  candidateTime: Temporal.Instant | null = null,
) {
  const event = log.eldEvents.findLast(
    event => event.vehicleInstanceId && !isBefore(time, event.eventDateTime),
  )
  const hasCandidate = candidateTime && !isBefore(time, candidateTime)
  if (hasCandidate && !(event && isBefore(candidateTime, event.eventDateTime))) {
    return { vehicleInstanceId: candidateId, vehicleInstanceIdTime: candidateTime }
  }
  return {
    vehicleInstanceId: event?.vehicleInstanceId ?? null,
    vehicleInstanceIdTime: event?.eventDateTime ?? null,
  }
}

/** Returns the vehicle that the driver had at a time, and the log that includes it. */
export function retrieveVehicleInfoAtTime(
  date: string,
  time: Temporal.Instant,
  log: DailyLog | null | undefined,
  logs: readonly DailyLog[],
) {
  logger.debug(`Retrieving vehicle info at ${time} on ${date}`)
  if (log) {
    const { vehicleInstanceId } = retrieveLatestVehicleInstanceId(time, log)
    if (vehicleInstanceId) return describe('daily log', log, vehicleInstanceId)
  }
  const previous = logs.findLast(other => other.date < date)
  if (previous?.currentVehicleInstanceId) {
    const { currentVehicleInstanceId } = previous
    return describe(`previous daily log on ${previous.date}`, previous, currentVehicleInstanceId)
  }
  return { vehicleInstanceId: null, vehicle: null, vehicleDailyLog: null }
}

/** Returns true if a phone has connected to a vehicle after a time. */
export const wasConnectedAfter = (logs: readonly DailyLog[], time: Temporal.Instant) =>
  logs.some(({ vehicles }) =>
    vehicles.some(({ connectionStartTime: start }) => start !== null && isBefore(time, start)),
  )

function describe(place: string, vehicleDailyLog: DailyLog, vehicleInstanceId: string) {
  const vehicle: DailyLogVehicle | null =
    vehicleDailyLog.getVehicleByInstanceId(vehicleInstanceId) ?? null
  const name = vehicle ? `cmv ${vehicle.vehiclePowerUnitNumber}` : 'no vehicle'
  logger.debug(`Looked for vehicle in ${place}, found vehicle id ${vehicleInstanceId}, ${name}`)
  return { vehicleInstanceId, vehicle, vehicleDailyLog }
}
