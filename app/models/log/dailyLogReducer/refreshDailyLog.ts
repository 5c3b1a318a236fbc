/*
 * Recalculates what a log derives from its events: duty status, use type, location, current
 * vehicle and meter readings. Where the log has no suitable event, its initial values or the
 * previous log fill in. The vehicles are refreshed first, and then the log is cloned with its new
 * values. Unneeded vehicles are dropped last, because `isNeeded` looks at the new current vehicle.
 */
import { recordEquals } from '../../recordEquals'
import type { DailyLog } from '../DailyLog'
import { DailyLogVehicle } from '../DailyLogParts'
import type { ELDEvent } from '../ELDEvents'
import { EventRecordStatus, EventType } from '../eldEventCodes'
import { readMeter } from './readMeter'
import { continueVehicle } from './vehicles'

/** Calculates the log's current values from its initial values and its events. */
export function refreshDailyLog(log: DailyLog, previous?: DailyLog): DailyLog {
  const events = log.activeEldEvents
  const lastCode = (type: number) => events.findLast(event => event.eventType === type)?.eventCode
  const vehicles = refreshVehicles(log)
  const named = events.filter(event => event.vehicleInstanceId)
  // A driver may sign the log days later, in another truck.
  const isOfDay = (event: ELDEvent) => event.eventType !== EventType.DriverCertification
  // The current vehicle is that of the last event other than a certification. If truck A is driven
  // and the log is then signed in truck B, A stays current. Without such an event, the previous
  // log's current vehicle carries on.
  const usedVehicleId = named.findLast(isOfDay)?.vehicleInstanceId
  const inherited = usedVehicleId ? undefined : previous?.currentVehicle
  // This counts only if no other event names a vehicle and none is inherited. The last named event
  // is then a certification.
  const signingVehicleId = named.at(-1)?.vehicleInstanceId
  // The inherited vehicle joins with its final readings as initial ones. `refreshVehicles` returns
  // a new array, so adding to it leaves the original log unchanged.
  if (inherited && !log.getVehicleByInstanceId(inherited.instanceId)) {
    vehicles.unshift(continueVehicle(inherited))
  }
  // The unidentified flag and the highest number are taken from all events, not just the active
  // ones. An inactive event still occupies its number, and the stored maximum keeps the result
  // from falling below that of earlier logs.
  const refreshed = log.clone({
    currentDutyStatus: lastCode(EventType.DutyStatusChange) ?? log.initialDutyStatus,
    currentUseType: lastCode(EventType.UseTypeChange) ?? log.initialUseType,
    ...getCurrentLocation(log, previous),
    currentVehicleInstanceId: usedVehicleId ?? inherited?.instanceId ?? signingVehicleId ?? null,
    hasUnidentifiedEldEvents: log.eldEvents.some(
      event => event.isUnidentified && event.eventRecordStatus === EventRecordStatus.Active,
    ),
    maxEldSequenceNo: Math.max(
      log.maxEldSequenceNo,
      ...log.eldEvents.map(event => event.sequenceNo ?? 0),
    ),
  })
  return refreshed.clone({
    vehicles: vehicles.filter(vehicle => isNeeded(vehicle, refreshed, previous)),
  })
}

export function findLocatedEvent(log: DailyLog) {
  return log.activeEldEvents.findLast(
    event =>
      event.latitude !== null || event.longitude !== null || event.locationDescription !== null,
  )
}

function getCurrentLocation(log: DailyLog, previous?: DailyLog) {
  // All three values come from the same event, even if some are null. An event with only a
  // description therefore clears the coordinates instead of leaving those of another place beside
  // it.
  const event = findLocatedEvent(log)
  if (event) {
    return {
      currentLatitude: event.latitude,
      currentLongitude: event.longitude,
      currentLocationDescription: event.locationDescription,
    }
  }
  return {
    currentLatitude: previous?.currentLatitude ?? null,
    currentLongitude: previous?.currentLongitude ?? null,
    currentLocationDescription: previous?.currentLocationDescription ?? null,
  }
}

function refreshVehicles(log: DailyLog): DailyLogVehicle[] {
  // Inactive events are left out, so they don't affect the readings.
  const events = log.activeEldEvents.filter(event => event.vehicleInstanceId)
  // Only a damaged log lacks vehicles that its events refer to. Add them, because the driver must
  // still be able to record in the log.
  const missing = new Set(events.map(event => event.vehicleInstanceId))
  for (const { instanceId } of log.vehicles) missing.delete(instanceId)
  const bare = Array.from(missing, instanceId => new DailyLogVehicle({ instanceId }))
  return [...log.vehicles, ...bare].map(vehicle =>
    refreshVehicle(
      vehicle,
      events.filter(event => event.vehicleInstanceId === vehicle.instanceId),
    ),
  )
}

function refreshVehicle(vehicle: DailyLogVehicle, events: readonly ELDEvent[]) {
  // A missing count follows the other one. If the vehicle starts at trip 10 and total 1000, and an
  // event reports trip 15 without a total, the current reading becomes trip 15 and total 1005.
  const miles = readMeter(
    { trip: vehicle.initialTripVehicleMiles, total: vehicle.initialTotalVehicleMiles },
    events.map(event => ({ trip: event.tripVehicleMiles, total: event.totalVehicleMiles })),
  )
  const hours = readMeter(
    { trip: vehicle.initialTripEngineHours, total: vehicle.initialTotalEngineHours },
    events.map(event => ({ trip: event.tripEngineHours, total: event.totalEngineHours })),
  )
  // The initial readings can change too, because an event with a lower reading than the vehicle's
  // own replaces it. Without events, the current readings equal the initial ones.
  return vehicle.clone({
    initialTripVehicleMiles: miles.initial.trip,
    initialTotalVehicleMiles: miles.initial.total,
    currentTripVehicleMiles: miles.current.trip,
    currentTotalVehicleMiles: miles.current.total,
    initialTripEngineHours: hours.initial.trip,
    initialTotalEngineHours: hours.initial.total,
    currentTripEngineHours: hours.current.trip,
    currentTotalEngineHours: hours.current.total,
  })
}

/**
 * Returns false if the vehicle was only taken over from the previous log, and nothing in this one
 * refers to it.
 */
function isNeeded(vehicle: DailyLogVehicle, log: DailyLog, previous?: DailyLog) {
  // A vehicle that the previous log lacks is kept, and so is one whose connection end differs from
  // the one there, since that change would otherwise be lost. References from inactive events and
  // from the initial events count as well.
  const { instanceId, connectionEndTime } = vehicle
  const earlier = previous?.getVehicleByInstanceId(instanceId)
  return (
    !earlier ||
    !recordEquals(earlier.connectionEndTime, connectionEndTime) ||
    log.currentVehicleInstanceId === instanceId ||
    [log.initialDutyStatusEvent, log.initialUseTypeEvent, ...log.eldEvents].some(
      event => event?.vehicleInstanceId === instanceId,
    )
  )
}
