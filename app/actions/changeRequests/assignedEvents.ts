/*
 * Opens a request that offers a driver events from another driver's log, and adds vehicle entries
 * to logs. Opening creates the missing logs, registers the requester, adds the vehicle and the
 * inactive events, and then saves the request with the events as the logs now hold them. If the
 * logs already contain the opening, only the request is built again. The requester's ID ties the
 * steps together, because it marks the events that belong to the request.
 */
import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { ChangeRequestUserRoles } from 'app/models/log/changeRequestConstants'
import { DailyLogCoDriver } from 'app/models/log/DailyLogParts'
import { EventRecordOrigin, EventRecordStatus } from 'app/models/log/eldEventCodes'
import { ChangeRequests, DailyLogEvents, type ELDEvent } from 'app/models/ModelRegistry'
import { getOrAddRequester, type RequestDetails, saveOpened } from './openRequest'

type Vehicle = ChangeRequests.AssignEldEventsVehicle
type VehicleEntry = ConstructorParameters<typeof AddVehicle.Payload>[0]

const { AddVehicle } = DailyLogEvents

const logger = getLogger('app.actions.dailyLog')

/**
 * Adds the events from another driver's log to this driver's, inactive until the driver accepts
 * them.
 */
export function openAssignEldEvents(
  updater: DailyLogUpdater,
  details: RequestDetails,
  vehicle: Vehicle,
  events: readonly ELDEvent[],
) {
  const { date, remoteId } = details
  // Has the same order as `events`, so that the index of an event also finds its log below.
  const dates = events.map(event => updater.getDateForTime(event.eventDateTime))
  // The set drops repeated dates, and sorting creates the earlier logs first.
  const newDates = [...new Set([date, ...dates])]
    .filter(day => !updater.findDailyLogForDate(day))
    .sort()
  for (const newDate of newDates) updater.createDailyLog(newDate)

  // Needed in both cases below, because the events of an earlier opening are also found by this
  // ID.
  const requesterId = getOrAddRequester(updater, details)
  if (details.wasOpened) {
    logger.debug(
      `Assign ELD event change request with remoteId ${remoteId} has already been opened on the daily log on ${date}.`,
    )
  } else {
    if (details.requestedBy.role === ChangeRequestUserRoles.CO_DRIVER) {
      // Only logs that were created here get the co-driver. Existing logs keep their header.
      for (const newDate of newDates) setCoDriver(updater, newDate, details, requesterId)
    }
    // Later logs take the vehicle over from the first one.
    const [firstDate] = [date, ...dates].sort()
    // Driving from 23:00 on 2024-03-04 to 01:00 gets one entry, in the log of 2024-03-04. The
    // events on both days then refer to `2024-03-04:1`.
    const vehicleInstanceId = addVehicle(updater, firstDate, vehicle)
    for (const [index, event] of events.entries()) {
      const assigned = event.clone({
        isUnidentified: false,
        eventRecordStatus: EventRecordStatus.InactiveChangeRequested,
        eventRecordOrigin: EventRecordOrigin.NonDriverEdit,
        vehicleInstanceId,
        originUserInstanceId: requesterId,
        // The number refers to the other driver's log.
        sourceSequenceNo: null,
      })
      updater.addEldEvent(dates[index], assigned)
    }
  }
  const { AssignEldEvents } = ChangeRequests
  // Reads the events back from the logs instead of using `events`, so that the payload is the same
  // whether they were added just now or by an earlier opening.
  const eldEvents = updater.dailyLogs
    .filter(log => dates.includes(log.date))
    .flatMap(log => log.eldEvents.filter(event => event.originUserInstanceId === requesterId))
  const payload = new AssignEldEvents.Payload({ vehicle, eldEvents })
  saveOpened(updater, new AssignEldEvents({ ...details, userId: updater.userId, payload }))
}

/**
 * Adds an entry for the vehicle to the log, with the readings of `event` if it is given. Returns
 * the entry's ID.
 */
export function addVehicle(
  updater: DailyLogUpdater,
  date: string,
  vehicle: VehicleEntry | null,
  event?: ELDEvent,
): string {
  const instanceId = updater.getNextVehicleInstanceId(date)
  // Without an event, the initial readings are null, meaning unknown. A reading of 0 is kept,
  // because `??` only replaces null and undefined.
  const payload = new AddVehicle.Payload({
    ...vehicle,
    instanceId,
    initialTotalVehicleMiles: event?.totalVehicleMiles ?? null,
    initialTotalEngineHours: event?.totalEngineHours ?? null,
    initialTripVehicleMiles: event?.tripVehicleMiles ?? null,
    initialTripEngineHours: event?.tripEngineHours ?? null,
  })
  updater.addDailyLogEvent(new AddVehicle({ date, payload }))
  return instanceId
}

function setCoDriver(
  updater: DailyLogUpdater,
  date: string,
  { requestedBy }: RequestDetails,
  requesterId: string,
) {
  const { coDriver } = updater.getDailyLogForDate(date)
  const { id: remoteId, firstName, lastName, email } = requestedBy
  // The log may already name this co-driver, and another header edit would add nothing.
  if (coDriver?.remoteId === remoteId && coDriver.email === email) return
  const fields = { coDriver: new DailyLogCoDriver({ remoteId, firstName, lastName, email }) }
  updater.editHeaderFields(date, fields, requesterId)
}
