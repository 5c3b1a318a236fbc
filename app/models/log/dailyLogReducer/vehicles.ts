/*
 * Adds vehicles to a log, ends their connections and carries them over to later logs. A vehicle
 * has an entry in each log that uses it, with that log's own initial and current readings.
 * `continueVehicle` links these entries by starting one where the earlier one ended.
 * `disconnectVehicle` uses it through `continueVehicleOf` if the event's day doesn't list the
 * vehicle yet.
 */
import { assert } from 'app/core/assert'
import type { AddVehicle, DisconnectVehicle } from '../DailyLogEvents'
import { DailyLogVehicle } from '../DailyLogParts'
import { findVehicleByInstanceId } from '../dailyLogSearch'
import { changeLog, type DailyLogs, replaceLog } from './changes'

export function addVehicle(logs: DailyLogs, event: AddVehicle, index: number): DailyLogs {
  const log = logs[index]
  const { payload } = event
  assert(
    !log.getVehicleByInstanceId(payload.instanceId),
    `vehicle instance=${payload.instanceId} already exists on log=${log.date}`,
  )
  // Nothing has been driven yet, so the current readings start at the initial ones.
  const vehicle = new DailyLogVehicle({
    ...payload,
    currentTripVehicleMiles: payload.initialTripVehicleMiles,
    currentTripEngineHours: payload.initialTripEngineHours,
    currentTotalVehicleMiles: payload.initialTotalVehicleMiles,
    currentTotalEngineHours: payload.initialTotalEngineHours,
  })
  return replaceLog(logs, index, changeLog(log, event, { vehicles: [...log.vehicles, vehicle] }))
}

/** Ends a vehicle's connection, also in later logs if it continued past midnight. */
export function disconnectVehicle(
  logs: DailyLogs,
  event: DisconnectVehicle,
  index: number,
): DailyLogs {
  const { instanceId, connectionEndTime } = event.payload
  const result = [...logs]
  for (let i = index; i < logs.length; i++) {
    const log = logs[i]
    const isHere = log.getVehicleByInstanceId(instanceId) !== undefined
    // Only an unbroken run of logs is changed. If the event's log and the next one include the
    // vehicle but the third doesn't, the loop stops there, even if a fourth includes it again.
    if (!isHere && i > index) break
    // Past the check above, only the event's own log can lack the vehicle. It's then copied from
    // an earlier log, and the event fails if there is none.
    const vehicles = isHere
      ? log.vehicles
      : [...log.vehicles, continueVehicleOf(logs.slice(0, i), instanceId)]
    result[i] = changeLog(log, event, {
      vehicles: vehicles.map(vehicle =>
        vehicle.instanceId === instanceId ? vehicle.clone({ connectionEndTime }) : vehicle,
      ),
    })
  }
  return result
}

/** Returns the vehicle for the next log. Its final readings become the initial ones. */
export function continueVehicle(vehicle: DailyLogVehicle): DailyLogVehicle {
  // An entry that went from 100 to 180 miles continues with both its initial and its current miles
  // at 180. The ID and the connection end stay the same.
  return vehicle.clone({
    initialTripVehicleMiles: vehicle.currentTripVehicleMiles,
    initialTripEngineHours: vehicle.currentTripEngineHours,
    initialTotalVehicleMiles: vehicle.currentTotalVehicleMiles,
    initialTotalEngineHours: vehicle.currentTotalEngineHours,
  })
}

/** Returns the vehicle as `continueVehicle` does, from the latest earlier log that includes it. */
export function continueVehicleOf(earlier: DailyLogs, instanceId: string | null) {
  const vehicle = findVehicleByInstanceId(earlier, instanceId)
  assert(vehicle, `could not find vehicle instance=${instanceId}`)
  return continueVehicle(vehicle)
}
