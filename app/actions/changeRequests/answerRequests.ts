/*
 * Applies the driver's answers to change requests to the daily logs. Each answer gets its own
 * `updateDailyLogs` call, in which the stored request is looked up, checked to be open, applied by
 * the handler for its class, and closed. If the request turns out to be invalid, that closing is
 * committed first and the error is thrown afterwards. An answer that would remove recorded driving
 * throws within the update instead, so the request stays open and can still be rejected.
 */
import { withBusyFlag } from 'app/actions/busy'
import { type DailyLogUpdater, updateDailyLogs } from 'app/actions/dailyLog'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { ChangeRequestError, ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { type Assignment, convertDailyLogs, hasLostDriving } from 'app/models/log/dailyLogUtils'
import { type ChangeRequest, ChangeRequests } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { acceptAssignment, rejectAssignment } from './answerAssignment'
import { finishChangeRequest, type InvalidReason } from './closeRequest'
import { applyRequestClosed } from './coDriverAnswer'
import { applyEditEldEvent, rejectEditedEvent } from './editEldEvent'
import { applyHeaderFields, type HeaderFieldAnswer } from './headerFields'
import { getStoredRequests } from './storedRequests'

/** The driver's answer to a change request. */
export interface Decision {
  /**
   * May be outdated: `carryOut` only takes the date and the ID from it and works with the stored
   * request.
   */
  request: ChangeRequest
  status: string
  comment?: string | null
  /** Only for edits of header fields. */
  fields?: readonly HeaderFieldAnswer[]
}

const { ACCEPTED, PARTIALLY_ACCEPTED, REJECTED, INVALID, LOCALLY_OPENED } = ChangeRequestStatus

const logger = getLogger('app.actions.dailyLog')

/** Carries out the answers one after the other, and stops at the first failure. */
export const processChangeRequests = (decisions: readonly Decision[]): AsyncAction =>
  withBusyFlag('PROCESSING CHANGE REQUESTS', async ({ dispatch }) => {
    // Each answer is applied to the logs that the one before has left. Answers that were carried
    // out before a failure stay in effect.
    for (const decision of decisions) await dispatch(processChangeRequest(decision))
  })

export const processChangeRequest =
  (decision: Decision): AsyncAction =>
  async ({ dispatch }) => {
    // A problem with the request comes back as a value, because an exception in the callback would
    // also undo the closing of the request.
    const reason = await dispatch(updateDailyLogs(updater => carryOut(updater, decision)))
    // If the driver rejected the driving, it stays out of the log anyway, so there is nothing to
    // report.
    if (!reason || (isAssignment(decision.request) && decision.status === REJECTED)) return
    // Throw only after the commit, when the store and the screens show the request as closed.
    const description = ChangeRequestInvalidReasons._toDescription(reason)
    throw new ChangeRequestError(reason, {
      message: `Change request is invalid and has been automatically rejected: ${description}`,
    })
  }

async function carryOut(updater: DailyLogUpdater, decision: Decision) {
  const { date, id } = decision.request
  const stored = await getStoredRequests(updater, date!)
  // The screen may have an older copy of the request. An answer that is sent again must not count
  // twice.
  const request = stored.find(other => other.id === id)
  // The request is no longer stored for this date, so there is nothing to close.
  if (!request) throw new ChangeRequestError(ChangeRequestInvalidReasons.INACTIVE)
  assert(
    request.status === LOCALLY_OPENED,
    `Only locally opened change request can be processed by user, got status ${request.status}`,
  )
  // Has to be set before `apply`, so that the events added for this answer carry the request's
  // remote ID.
  updater.changeRequestId = request.remoteId
  // Must be taken before `apply` changes the logs, as the check below compares the driving before
  // and after.
  const before = convertDailyLogs(updater.dailyLogs)
  const reason = apply(updater, request, decision)
  // Driving that the co-driver has taken over may leave the log, because the driver wanted that.
  const isHandedOver = request instanceof ChangeRequests.ChangeRequestClosed
  assert(
    isHandedOver || !hasLostDriving(before, convertDailyLogs(updater.dailyLogs)),
    'Cannot accept this change: it would take driving that your ELD recorded out of the log. You can only reject it.',
  )
  // Follows the check for lost driving, so a refused answer never closes the request. The reason
  // is passed along with the driver's status, because an invalid request ends as invalid even if
  // the driver accepted it.
  finishChangeRequest(updater, request, reason, decision.status, decision.comment)
  return reason
}

function apply(
  updater: DailyLogUpdater,
  request: ChangeRequest,
  { status, fields = [] }: Decision,
): InvalidReason | undefined {
  // INVALID passes the status checks below, but takes the same path as REJECTED.
  const isAccepted = status === ACCEPTED || status === PARTIALLY_ACCEPTED
  if (request instanceof ChangeRequests.EditHeaderFields) {
    logger.debug(
      `Generating events for edit header fields change request id ${request.id}: ${JSON.stringify(request)}`,
    )
    checkStatus('edit header fields request', status, true)
    // Only this kind can be accepted in part, so only its handler gets the driver's answers for
    // the single fields.
    return isAccepted ? applyHeaderFields(updater, request, fields) : undefined
  }
  if (request instanceof ChangeRequests.EditEldEvent) {
    checkStatus('edit eld event request', status)
    // Opening the edit has put a proposed event into the log, so a rejection must mark that event.
    // Rejected header fields leave nothing to mark.
    return isAccepted ? applyEditEldEvent(updater, request) : rejectEditedEvent(updater, request)
  }
  if (request instanceof ChangeRequests.ChangeRequestClosed) {
    checkStatus('request closed change request', status)
    return isAccepted ? applyRequestClosed(updater, request) : undefined
  }
  // Also narrows the type for the calls below. A new kind of request fails here until it gets a
  // branch of its own.
  assert(isAssignment(request), `no driver answers change requests of type ${request.type}`)
  checkStatus('assign ELD events request', status)
  return isAccepted ? acceptAssignment(updater, request) : rejectAssignment(updater, request)
}

/**
 * Throws before a handler has changed anything. For example, PARTIALLY_ACCEPTED is fine for header
 * fields, but fails for an event edit.
 */
function checkStatus(name: string, status: string, mayBePartial = false) {
  const allowed: string[] = [ACCEPTED, REJECTED, INVALID]
  if (mayBePartial) allowed.push(PARTIALLY_ACCEPTED)
  const partially = mayBePartial ? 'partially accepted, ' : ''
  assert(
    allowed.includes(status),
    `${name} status can only be updated to accepted, ${partially}rejected or invalid, got ${status}`,
  )
}

/**
 * Relies on `instanceof`, so the request must be an instance of its model class, not a plain
 * object with the same fields.
 */
function isAssignment(request: ChangeRequest): request is Assignment {
  return (
    request instanceof ChangeRequests.AssignEldEvents ||
    request instanceof ChangeRequests.AssignLocalEldEvents ||
    request instanceof ChangeRequests.AssignUnidentifiedEldEvents
  )
}
