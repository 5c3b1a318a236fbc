import { pick } from 'app/core/pick'
import type { DailyLog } from '../DailyLog'
import { DailyLogVehicle, vehicleFieldNames } from '../DailyLogParts'
import { EventType } from '../eldEventCodes'

/**
 * Returns the events that set the next log's initial duty status and use type. Their vehicles and
 * users are included in the form in which the next log stores them.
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

/**
 * Returns a copy that only identifies the vehicle. It has no readings, because no driving in the
 * next log refers to this copy.
 */
function toInitialEventVehicle(vehicle: DailyLogVehicle) {
  const { instanceId } = vehicle
  return new DailyLogVehicle({
    ...pick(vehicle, vehicleFieldNames),
    instanceId: instanceId?.startsWith('I') ? instanceId : `I${instanceId}`,
  })
}
