import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { type ChangeRequest, DailyLogEvents } from 'app/models/ModelRegistry'

/** A key of `ChangeRequestInvalidReasons`. */
export type InvalidReason = string

/** Gives the request its final status; the event in the log takes the answer to the back-end. */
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
  // The back-end knows nothing of requests that were made on this phone.
  const events = remoteId
    ? [new CloseChangeRequest({ date: date!, changeRequestId: remoteId, payload })]
    : []
  updater.updateChangeRequest(closed, events)
}

/** Closes a request without asking the driver. `occasion` is a part of the comment. */
export function rejectAutomatically(
  updater: DailyLogUpdater,
  request: ChangeRequest,
  reason: InvalidReason,
  occasion = '',
) {
  const comment = `Auto-rejection${occasion}: ${ChangeRequestInvalidReasons._toDescription(reason)}`
  closeChangeRequest(updater, request, ChangeRequestStatus.INVALID, comment)
}

/** Ends a request with the driver's answer, unless a reason was found against carrying it out. */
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
