import { withBusyFlag } from 'app/actions/busy'
import { type DailyLogUpdater, updateDailyLogs } from 'app/actions/dailyLog'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { ChangeRequestError, ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { convertChangeRequest, endsSpecialUse } from 'app/models/log/dailyLogUtils'
import { type ChangeRequest, ChangeRequests } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { type AssignmentEffects, acceptAssignment, rejectAssignment } from './answerAssignment'
import { finishChangeRequest, type InvalidReason } from './closeRequest'
import { applyRequestClosed } from './coDriverAnswer'
import { applyEditEldEvent, rejectEditedEvent } from './editEldEvent'
import { applyHeaderFields, type HeaderFieldAnswer } from './headerFields'
import { getStoredRequests } from './storedRequests'

/** The driver's answer to a change request. */
export interface Decision {
  request: ChangeRequest
  status: string
  comment?: string | null
  /** For edits of header fields. */
  fields?: readonly HeaderFieldAnswer[]
  /** For assigned events. */
  extraData?: AssignmentEffects
}

const { ACCEPTED, PARTIALLY_ACCEPTED, REJECTED, INVALID, LOCALLY_OPENED } = ChangeRequestStatus

const logger = getLogger('app.actions.dailyLog')

/** Carries the answers out one after the other; the first failure ends it. */
export const processChangeRequests = (decisions: readonly Decision[]): AsyncAction =>
  withBusyFlag('PROCESSING CHANGE REQUESTS', async ({ dispatch, getState }) => {
    for (const [index, decision] of decisions.entries()) {
      const { request, extraData } = decision
      // The answers before this one may have changed the log in the same period.
      const isOutdated = index > 0 && extraData && isAssignment(request)
      const effects = isOutdated ? convertChangeRequest(request, getState().dailyLogs) : extraData
      await dispatch(processChangeRequest({ ...decision, extraData: effects as AssignmentEffects }))
    }
  })

export const processChangeRequest =
  (decision: Decision): AsyncAction =>
  async ({ dispatch }) => {
    const reason = await dispatch(updateDailyLogs(updater => carryOut(updater, decision)))
    // Driving that the driver doesn't want stays out of the log in any case.
    if (!reason || (isAssignment(decision.request) && decision.status === REJECTED)) return
    // Thrown only after the commit, when the store, and so the screens, have the request as closed.
    const description = ChangeRequestInvalidReasons._toDescription(reason)
    throw new ChangeRequestError(reason, {
      message: `Change request is invalid and has been automatically rejected: ${description}`,
    })
  }

async function carryOut(updater: DailyLogUpdater, decision: Decision) {
  const { date, id } = decision.request
  const stored = await getStoredRequests(updater, date!)
  // The screen may hold an older copy: an answer that is sent again must not count again.
  const request = stored.find(other => other.id === id)
  if (!request) throw new ChangeRequestError(ChangeRequestInvalidReasons.INACTIVE)
  assert(
    request.status === LOCALLY_OPENED,
    `Only locally opened change request can be processed by user, got status ${request.status}`,
  )
  updater.changeRequestId = request.remoteId
  const reason = apply(updater, request, decision)
  finishChangeRequest(updater, request, reason, decision.status, decision.comment)
  return reason
}

function apply(
  updater: DailyLogUpdater,
  request: ChangeRequest,
  { status, fields = [], extraData = {} }: Decision,
): InvalidReason | undefined {
  const isAccepted = status === ACCEPTED || status === PARTIALLY_ACCEPTED
  if (request instanceof ChangeRequests.EditHeaderFields) {
    logger.debug(
      `Generating events for edit header fields change request id ${request.id}: ${JSON.stringify(request)}`,
    )
    checkStatus('edit header fields request', status, true)
    return isAccepted ? applyHeaderFields(updater, request, fields) : undefined
  }
  if (request instanceof ChangeRequests.EditEldEvent) {
    checkStatus('edit eld event request', status)
    return isAccepted ? applyEditEldEvent(updater, request) : rejectEditedEvent(updater, request)
  }
  if (request instanceof ChangeRequests.ChangeRequestClosed) {
    checkStatus('request closed change request', status)
    return isAccepted ? applyRequestClosed(updater, request) : undefined
  }
  assert(isAssignment(request), `no driver answers change requests of type ${request.type}`)
  checkStatus('assign ELD events request', status)
  if (!isAccepted) return rejectAssignment(updater, request)
  assert(
    !endsSpecialUse(extraData),
    'Cannot accept assign ELD events request whose time span contains use type change events.',
  )
  return acceptAssignment(updater, request, extraData)
}

function checkStatus(name: string, status: string, mayBePartial = false) {
  const allowed: string[] = [ACCEPTED, REJECTED, INVALID]
  if (mayBePartial) allowed.push(PARTIALLY_ACCEPTED)
  const partially = mayBePartial ? 'partially accepted, ' : ''
  assert(
    allowed.includes(status),
    `${name} status can only be updated to accepted, ${partially}rejected or invalid, got ${status}`,
  )
}

function isAssignment(request: ChangeRequest) {
  return (
    request instanceof ChangeRequests.AssignEldEvents ||
    request instanceof ChangeRequests.AssignLocalEldEvents ||
    request instanceof ChangeRequests.AssignUnidentifiedEldEvents
  )
}
