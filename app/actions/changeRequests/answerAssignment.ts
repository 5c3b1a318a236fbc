/*
 * Carries out the driver's answer to a request that offers driving events. Both answers first look
 * up the events in the affected logs and check that they can still be assigned. Accepting then
 * removes the driver's overlapped events and puts the assigned ones into effect, while rejecting
 * only marks them as rejected. A problem with an event is returned as a reason instead of thrown,
 * so that the caller can still commit the rejection.
 */
import { type DailyLogUpdater, endSpecialUseAt } from 'app/actions/dailyLog'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import {
  type Assignment,
  beginsDriving,
  convertAssignment,
  type DutyStatusEvent,
  endsSpecialUse,
  getAssignedNos,
} from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin, EventRecordStatus } from 'app/models/log/eldEventCodes'
import { ChangeRequests, type ELDEvent } from 'app/models/ModelRegistry'
import type { InvalidReason } from './closeRequest'

/**
 * An event with the date of the log that holds it. The updater needs the date and the sequence
 * number to find the event again.
 */
interface Assigned {
  date: string
  event: ELDEvent
}

const { ASSIGNED_ELD_EVENT_NOT_FOUND, INVALID_ASSIGNED_ELD_EVENTS } = ChangeRequestInvalidReasons
const { Active, InactiveChanged, InactiveChangeRequested, InactiveChangeRejected } =
  EventRecordStatus

const logger = getLogger('app.actions.dailyLog')

/**
 * Replaces the driver's own events in that time with the assigned ones. Accepts either all events
 * or none.
 */
export function acceptAssignment(
  updater: DailyLogUpdater,
  request: Assignment,
): InvalidReason | undefined {
  const { assigned, ...found } = findAssignedEvents(updater, request)
  // The other driver's log loses the driving when this is accepted. Without events, neither driver
  // would have it.
  const reason = found.reason ?? (assigned.length > 0 ? undefined : ASSIGNED_ELD_EVENT_NOT_FOUND)
  // One unusable event is enough to refuse the request, so the events that passed the check are
  // marked as rejected, too.
  if (reason) {
    rejectEvents(updater, assigned)
    return reason
  }
  // The log may have changed in this period since the driver decided.
  const effects = convertAssignment(request, updater.dailyLogs)
  // This function has edited nothing up to here, so a failure leaves the logs as they were.
  assert(
    !endsSpecialUse(effects),
    'Cannot accept assign ELD events request whose time span contains use type change events.',
  )
  // `effects` was calculated before this removal, so the steps below still work with the limits as
  // they were in the unchanged log.
  removeOverlapped(updater, effects)
  const driving = assigned.find(({ event }) => beginsDriving(event))
  if (effects.conveyanceEnd && driving)
    endSpecialUseAt(updater, effects.conveyanceEnd, driving.event)
  // A start or end that has no effect of its own is kept as inactive. For example, if the ELD
  // recorded driving from 09:00 to 11:00 and the driver accepts driving from 08:30 to 09:30, the
  // driving goes on after 09:30. The assigned end then becomes `InactiveChanged`, and the recorded
  // end at 11:00 still counts.
  const overridden = [effects.startDSEvent, effects.endDSEvent]
    .filter(limit => limit?.overridden)
    .map(limit => limit?.eventSequenceNo)
  for (const { date, event } of assigned) {
    const status = overridden.includes(event.sequenceNo!) ? InactiveChanged : Active
    const entry = effects.dutyStatusEvents[date]?.find(
      ({ sequenceNo }) => sequenceNo === event.sequenceNo,
    )
    // An unidentified event is replaced by a copy that belongs to the driver. The others are
    // already in the log as inactive events, so a new status is enough.
    if (event.isUnidentified) assume(updater, date, event, status, entry)
    else updater.editEldEventStatus(date, event.sequenceNo!, status)
  }
}

export function rejectAssignment(
  updater: DailyLogUpdater,
  request: Assignment,
): InvalidReason | undefined {
  const { assigned, reason } = findAssignedEvents(updater, request)
  // Runs even if there is a reason, so that the events that were found don't stay open.
  rejectEvents(updater, assigned)
  return reason
}

/** Returns the request's events that can be assigned, and the reason why others can't. */
function findAssignedEvents(updater: DailyLogUpdater, request: Assignment) {
  const { type, remoteId } = request
  const isAssignment = request instanceof ChangeRequests.AssignEldEvents
  const assigned: Assigned[] = []
  let reason: InvalidReason | undefined
  const fail = (why: InvalidReason, text: string) => {
    // The first problem decides the reason that is returned, but each one is logged.
    reason ??= why
    logger.error(`While processing ${type} request ${remoteId}: ELD event ${text}`)
  }
  const logs = (request.affectedDates ?? []).map(date => updater.getOrCreateDailyLogForDate(date))
  for (const sequenceNo of getAssignedNos(request)) {
    // The request only knows sequence numbers, so the affected logs are searched in the order of
    // their dates.
    const log = logs.find(log => log.getEldEventBySequenceNo(sequenceNo))
    const event = log?.getEldEventBySequenceNo(sequenceNo)
    if (!log || !event) {
      fail(
        ASSIGNED_ELD_EVENT_NOT_FOUND,
        `${sequenceNo} was not found in any of the affected daily logs.`,
      )
      continue
    }
    const { date } = log
    const { eventRecordStatus: status, isUnidentified } = event
    // Events from another driver's log must still wait for an answer. For the other kinds of
    // request, the event must still be unidentified, which is no longer so once it has been
    // assumed.
    if (isAssignment && status !== InactiveChangeRequested) {
      fail(
        INVALID_ASSIGNED_ELD_EVENTS,
        `${sequenceNo} on ${date} has a status of ${status}, expected ${InactiveChangeRequested}.`,
      )
    } else if (!isAssignment && !isUnidentified) {
      fail(INVALID_ASSIGNED_ELD_EVENTS, `${sequenceNo} on ${date} is not unassigned.`)
    } else assigned.push({ date, event })
  }
  return { assigned, reason }
}

function rejectEvents(updater: DailyLogUpdater, assigned: readonly Assigned[]) {
  for (const { date, event } of assigned) {
    updater.editEldEventStatus(date, event.sequenceNo!, InactiveChangeRejected)
  }
}

function removeOverlapped(
  updater: DailyLogUpdater,
  { overlappedEvents, protectedEvents, drivenOn }: ReturnType<typeof convertAssignment>,
) {
  // Protected events and the one at which recorded driving continues stay in the log, although
  // they lie in the assigned time.
  const kept = [...protectedEvents, drivenOn?.sequenceNo]
  for (const [date, events] of Object.entries(overlappedEvents)) {
    for (const { sequenceNo } of events) {
      if (!kept.includes(sequenceNo)) updater.deleteEldEvent(date, sequenceNo!)
    }
  }
}

/**
 * Replaces the recorded event with the driver's copy. The recorded event stays in the log,
 * inactive.
 */
function assume(
  updater: DailyLogUpdater,
  date: string,
  event: ELDEvent,
  status: number,
  entry?: DutyStatusEvent,
) {
  // Without an `entry`, the copy keeps the recorded code and annotation. `sourceSequenceNo` links
  // it to the event that it replaces.
  const copy = event.clone({
    // The status that the driver has chosen may follow the driving instead of the recorded one.
    ...(entry && { eventCode: Number(entry.eventCodes.status), annotation: entry.notes }),
    isUnidentified: false,
    eventRecordOrigin: EventRecordOrigin.AssumedFromUD,
    eventRecordStatus: status,
    sourceSequenceNo: event.sequenceNo,
  })
  updater.addEldEvent(date, copy)
  updater.deleteEldEvent(date, event.sequenceNo!)
}
