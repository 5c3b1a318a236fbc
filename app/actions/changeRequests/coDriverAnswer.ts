/*
 * Takes in the co-driver's answer to offered driving time in two steps: openRequestClosed records
 * the answer, and applyRequestClosed carries it out, either in the same call or after the request
 * has been saved as opened. Both steps find the lock by its instance id and run findFault, because
 * the log can change in between. What was offered is read from the lock, not from the answer. A
 * fault found on opening closes the request as invalid, while applyRequestClosed hands its reason
 * back to the caller, which has to close the request.
 */
import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { getLogger } from 'app/core/logging'
import { parseInstant } from 'app/core/time/instant'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import type { DailyLogLock } from 'app/models/log/DailyLogParts'
import { LockReasons } from 'app/models/log/dailyLogConstants'
import { getDrivingTimeOffer } from 'app/models/log/drivingTimeLock'
import { LogDate } from 'app/models/log/LogDate'
import { ChangeRequests, DailyLogEvents, ELDEvent } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { Model } from 'app/models/RecordBase'
import { finishChangeRequest, type InvalidReason, rejectAutomatically } from './closeRequest'
import { replaceChangeRequest } from './conflictingRequests'
import { findDrivingAfter, findDrivingEvents, findHandedOverEvents } from './handedOverEvents'
import { addRequester, getOrAddRequester, type RequestDetails, saveOpened } from './openRequest'
import { getStoredRequests } from './storedRequests'

/** The co-driver's answer to driving time that the driver has offered. */
export interface ClosedRequest {
  lock_instance_id: string
  source_change_request_id: string
  status: string
}

const { ChangeRequestClosed } = ChangeRequests
const { ACCEPTED, REJECTED, INVALID, PENDING, LOCALLY_OPENED } = ChangeRequestStatus
const Reasons = ChangeRequestInvalidReasons

const logger = getLogger('app.actions.dailyLog')

/**
 * Checks for faults before noteAnswer runs, so an answer that doesn't fit leaves the lock as it
 * was.
 */
export async function openRequestClosed(
  updater: DailyLogUpdater,
  details: RequestDetails,
  answer: ClosedRequest,
  processNow: boolean,
) {
  const { date, requestedBy } = details
  const { lock_instance_id: lockInstanceId, status } = answer
  updater.getOrCreateDailyLogForDate(date)
  await replaceOlderAnswers(updater, date, lockInstanceId)

  if (!details.wasOpened && (status === REJECTED || status === INVALID)) {
    const { CoDriverDrivingTimeStatus } = NotificationTypes
    const params = { coDriver: requestedBy, date, status }
    updater.addSuccessAction(addToastNotificationOfType(CoDriverDrivingTimeStatus, params))
  }
  // A missing lock doesn't stop the method here. The request is still built, without times and
  // with just its own date, so that findFault can have it rejected as LOCK_NOT_FOUND.
  const lock = updater.getDailyLogForDate(date).findLockByInstanceId(lockInstanceId)
  const affectedDates = getAffectedDates(updater, lock, date)
  const request = new ChangeRequestClosed({
    ...details,
    userId: updater.userId,
    startTime: lock?.startTime,
    endTime: lock?.endTime,
    affectedDates,
    payload: new ChangeRequestClosed.Payload({
      lockInstanceId,
      sourceChangeRequestRemoteId: answer.source_change_request_id,
      status,
    }),
  })
  const reason = findFault(updater, request)
  if (reason) return rejectAutomatically(updater, request, reason, ' on opening CR')

  // An accepted answer to a withdrawn offer gets past findFault with an inactive lock, which is
  // not updated.
  if (lock?.isActive) noteAnswer(updater, lock, status, details.requestComment)
  const requesterId = getOrAddRequester(updater, details)
  for (const affected of affectedDates) {
    const isKnown = updater.getDailyLogForDate(affected).getUserByInstanceId(requesterId)
    if (!isKnown) addRequester(updater, affected, requesterId, requestedBy)
  }
  if (!processNow) return saveOpened(updater, request)
  // The argument is evaluated first, so the answer is applied before the request is closed.
  // ACCEPTED is the status of this request, even if the answer in its payload is a rejection.
  finishChangeRequest(updater, request, applyRequestClosed(updater, request), ACCEPTED)
}

/** Unlocks the log, and removes the driving that the co-driver has accepted. */
export function applyRequestClosed(
  updater: DailyLogUpdater,
  request: ChangeRequests.ChangeRequestClosed,
): InvalidReason | undefined {
  const reason = findFault(updater, request)
  if (reason) {
    const description = Reasons._toDescription(reason)
    logger.error(
      `While processing CHANGE_REQUEST_CLOSED request ${request.remoteId}: ${description}`,
    )
    return reason
  }
  const lock = findLock(updater, request)!
  // A rejection hands nothing over: with an empty list the deletion loop does nothing, and an
  // active lock is still released.
  const events = request.payload.status === ACCEPTED ? findAcceptedEvents(updater, lock) : []
  // Returns before the first write below, so the lock stays active and the driving stays in place.
  if (!events) return Reasons.INVALID_ASSIGNED_ELD_EVENTS
  if (lock.isActive) {
    const { ReleaseLock } = DailyLogEvents
    const payload = new ReleaseLock.Payload({ instanceId: lock.instanceId })
    updater.addDailyLogEvent(new ReleaseLock({ date: getDrivingTimeOffer(lock).date!, payload }))
  }
  // Must be computed before the deletions, because it is derived from events that are about to be
  // removed. It is added under the day of its own time, which can differ from the day of a deleted
  // event.
  const rest = lock.endTime && findDrivingAfter(updater, events, lock.endTime)
  for (const { date, event } of events) updater.deleteEldEvent(date, event.sequenceNo!)
  if (rest) updater.addEldEvent(updater.getOrCreateDailyLogForTime(rest.eventDateTime).date, rest)
}

/**
 * Uses the events listed in the offer or, if the lock no longer has a change request, the time
 * span it still holds. In that case isWithdrawn has already checked that both times are present.
 */
function findAcceptedEvents(updater: DailyLogUpdater, lock: DailyLogLock) {
  const { changeRequest, drivingStartTime, drivingEndTime } = getDrivingTimeOffer(lock)
  return changeRequest
    ? findHandedOverEvents(updater, readEvents(changeRequest.eldEvents))
    : findDrivingEvents(updater, parseInstant(drivingStartTime!), parseInstant(drivingEndTime!))
}

/**
 * Leaves answers that are already closed alone. No withdraw callback is passed, so a note that an
 * older answer left on the lock stays until noteAnswer overwrites it.
 */
async function replaceOlderAnswers(updater: DailyLogUpdater, date: string, lockInstanceId: string) {
  const stored = await getStoredRequests(updater, date)
  const older = stored.filter(
    other =>
      other instanceof ChangeRequestClosed &&
      other.payload.lockInstanceId === lockInstanceId &&
      (other.status === LOCALLY_OPENED || other.status === PENDING),
  )
  logger.debug(`There are ${older.length} change requests unlocking the same daily log segment`)
  for (const other of older) replaceChangeRequest(updater, other)
}

function findLock(updater: DailyLogUpdater, request: ChangeRequests.ChangeRequestClosed) {
  return updater
    .getDailyLogForDate(request.date!)
    .findLockByInstanceId(request.payload.lockInstanceId)
}

/** Returns the reason why the answer doesn't fit the lock, if there is one. */
function findFault(
  updater: DailyLogUpdater,
  request: ChangeRequests.ChangeRequestClosed,
): InvalidReason | undefined {
  const { remoteId, date, affectedDates, payload } = request
  const { lockInstanceId, sourceChangeRequestRemoteId, status } = payload
  const fail = (reason: InvalidReason, fault: string) => {
    logger.error(`Lock ${lockInstanceId} from CHANGE_REQUEST_CLOSED request ${remoteId} ${fault}.`)
    return reason
  }
  const lock = findLock(updater, request)
  if (!lock) return fail(Reasons.LOCK_NOT_FOUND, `not found on ${date}`)
  // The offer was withdrawn because it seemed lost, but the co-driver had received it.
  if (status === ACCEPTED && isWithdrawn(lock)) return
  // Also catches a withdrawn offer if the answer is not an acceptance, as there is nothing left to
  // release.
  if (!lock.isActive) return fail(Reasons.ALREADY_UNLOCKED, 'was released already')
  if (lock.reason !== LockReasons.CO_DRIVER_DRIVING_TIME) {
    return fail(Reasons.LOCK_REASON_MISMATCH, `has the wrong reason ${lock.reason}`)
  }
  const offer = getDrivingTimeOffer(lock)
  if (!offer.coDriverRemoteId || !offer.date) {
    return fail(Reasons.LOCK_MISSING_DATA, 'is missing co-driver remote id or date')
  }
  const { changeRequest } = offer
  if (!changeRequest) {
    return fail(Reasons.CLOSED_CHANGE_REQUEST_NOT_FOUND, 'has no change request')
  }
  // An answer to a different offer must not remove the driving that this lock holds.
  if (changeRequest.remoteId !== sourceChangeRequestRemoteId) {
    return fail(Reasons.CLOSED_CHANGE_REQUEST_MISMATCH, `belongs to ${changeRequest.remoteId}`)
  }
  // readEvents casts the list without testing it, so it has to be checked here. A rejection
  // doesn't need the events.
  if (status === ACCEPTED && !changeRequest.eldEvents) {
    return fail(Reasons.LOCK_MISSING_DATA, 'is missing the ELD events')
  }
  // A day whose log getAffectedDates has just created fails here if the lock isn't in that log.
  const incomplete = affectedDates?.find(
    day => !updater.getDailyLogForDate(day).findLockByInstanceId(lockInstanceId),
  )
  if (incomplete) {
    return fail(Reasons.LOCK_NOT_FOUND, `not found on one of the affected dates ${incomplete}`)
  }
}

/**
 * Without both driving times there would be no span to search, so such a lock counts as already
 * released.
 */
function isWithdrawn(lock: DailyLogLock) {
  const { changeRequest, drivingStartTime, drivingEndTime } = getDrivingTimeOffer(lock)
  return !lock.isActive && !changeRequest && !!drivingStartTime && !!drivingEndTime
}

/** Returns all dates that the lock covers, and the date of the request. */
function getAffectedDates(
  updater: DailyLogUpdater,
  lock: DailyLogLock | undefined,
  date: string,
): string[] {
  if (!lock?.startTime || !lock.endTime) return [date]
  // The request's date can lie outside the lock's span. A lock from the 3rd to the 4th and a
  // request on the 5th give the 3rd, 4th and 5th. Dates are compared as strings, so their format
  // has to sort in calendar order.
  const ends = [date, updater.getDateForTime(lock.startTime), updater.getDateForTime(lock.endTime)]
  ends.sort()
  const dates: string[] = []
  for (let day = ends[0]; day <= ends[2]; day = LogDate.offset(day, 1)) dates.push(day)
  for (const day of dates) updater.getOrCreateDailyLogForDate(day)
  return dates
}

function noteAnswer(
  updater: DailyLogUpdater,
  lock: DailyLogLock,
  status: string,
  responseComment: string | null,
) {
  const { date, changeRequest } = getDrivingTimeOffer(lock)
  const { UpdateLockProperties } = DailyLogEvents
  // The old change request is spread first to keep its remote id and ELD events, which findFault
  // and findAcceptedEvents read again when the answer is applied.
  const payload = new UpdateLockProperties.Payload({
    instanceId: lock.instanceId,
    properties: { changeRequest: { ...changeRequest, status, responseComment } },
  })
  updater.addDailyLogEvent(new UpdateLockProperties({ date: date!, payload }))
}

function readEvents(events: unknown) {
  return (events as object[]).map(event => Model.deserialize(event, ELDEvent))
}
