import { pick } from 'app/core/pick'
import type { DailyLog } from '../DailyLog'
import { DailyLogVehicle, vehicleFieldNames } from '../DailyLogParts'
import { EventType } from '../eldEventCodes'

/**
 * The events that set the duty status and the use type with which the next log begins, and the
 * vehicles and users which they name, as the next log keeps them.
 */
export function getInitialEvents(previous: DailyLog) {
  const dutyStatus = describe(previous, EventType.DutyStatusChange, previous.initialDutyStatusEvent)
  const useType = describe(previous, EventType.UseTypeChange, previous.initialUseTypeEvent)
  return { dutyStatus, useType }
}

function describe(log: DailyLog, type: number, initialEvent: DailyLog['initialDutyStatusEvent']) {
  const event = log.activeEldEvents.findLast(event => event.eventType === type) ?? initialEvent
  const source = event?.vehicleInstanceId && log.getVehicleByInstanceId(event.vehicleInstanceId)
  const user = event?.originUserInstanceId && log.getUserByInstanceId(event.originUserInstanceId)
  const vehicle = source && toInitialEventVehicle(source)
  return {
    event: vehicle ? event.clone({ vehicleInstanceId: vehicle.instanceId }) : event,
    vehicles: vehicle ? [vehicle] : [],
    users: user ? [user] : [],
  }
}

/** Only tells which vehicle it was: nothing was driven with it in the log that keeps it. */
function toInitialEventVehicle(vehicle: DailyLogVehicle) {
  const { instanceId } = vehicle
  return new DailyLogVehicle({
    ...pick(vehicle, vehicleFieldNames),
    instanceId: instanceId?.startsWith('I') ? instanceId : `I${instanceId}`,
  })
}
