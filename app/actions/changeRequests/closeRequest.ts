import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { type ChangeRequest, DailyLogEvents } from 'app/models/ModelRegistry'

/** A key of `ChangeRequestInvalidReasons`. */
export type InvalidReason = string

/**
 * Closes the request with its final status. An event in the log transmits the answer to the
 * backend.
 */
export function closeChangeRequest(
  updater: DailyLogUpdater,
  request: ChangeRequest,
  status: string,
  responseComment: string | null,
) {
  const { date, remoteId } = request
  const { CloseChangeRequest } = DailyLogEvents
  const payload = new CloseChangeRequest.Payload({ status, responseComment })
  const closed = request.clone({ status, responseComment, isDirty: true })
  // The backend doesn't know requests that were made on this phone.
  const events = remoteId
    ? [new CloseChangeRequest({ date: date!, changeRequestId: remoteId, payload })]
    : []
  updater.updateChangeRequest(closed, events)
}

/** Closes a request without asking the driver. `occasion` becomes part of the comment. */
export function rejectAutomatically(
  updater: DailyLogUpdater,
  request: ChangeRequest,
  reason: InvalidReason,
  occasion = '',
) {
  const comment = `Auto-rejection${occasion}: ${ChangeRequestInvalidReasons._toDescription(reason)}`
  closeChangeRequest(updater, request, ChangeRequestStatus.INVALID, comment)
}

/**
 * Closes a request with the driver's answer, or as invalid if there is a reason why it can't be
 * carried out.
 */
export function finishChangeRequest(
  updater: DailyLogUpdater,
  request: ChangeRequest,
  reason: InvalidReason | undefined,
  status: string,
  comment: string | null = null,
) {
  if (reason) rejectAutomatically(updater, request, reason, ' on accepting CR')
  else closeChangeRequest(updater, request, status, comment)
}
