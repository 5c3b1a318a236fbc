/*
 * Settles which request survives when several ask for the same change. The caller passes the
 * stored requests that compete with the new one. Those still pending or open are closed as
 * replaced, until an open one turns out to be newer; then the caller learns that its own request
 * has to give way. During each replacement the shared updater carries the other request's id.
 */
import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import type { ChangeRequest } from 'app/models/ModelRegistry'
import { rejectAutomatically } from './closeRequest'
import type { RequestDetails } from './openRequest'

const { LOCALLY_OPENED, PENDING, REJECTED, ACCEPTED, PARTIALLY_ACCEPTED } = ChangeRequestStatus

const logger = getLogger('app.actions.dailyLog')

/**
 * Closes all but the newest of several requests for the same change. Returns true if the new
 * request is the newest. `withdraw` reverts what was written when another request was opened.
 */
export function resolveChangeRequestConflict(
  updater: DailyLogUpdater,
  { createdAt }: RequestDetails,
  others: readonly ChangeRequest[],
  withdraw: (other: ChangeRequest) => void = () => {},
): boolean {
  for (const other of others) {
    const isOpen = other.status === LOCALLY_OPENED
    // Only an open request can win; a pending one is replaced whatever its creation date. With
    // equal dates the new request wins. Returning early leaves the remaining requests untouched.
    if (isOpen && isBefore(createdAt, other.createdAt!)) {
      logger.debug(
        'Other change request is open and has a later creation date. The new one will be created as invalid.',
      )
      return false
    }
    logger.debug(
      outcomes[other.status] ??
        'Other change request has been closed as invalid. Expect to create the new one and open it.',
    )
    if (!isOpen && other.status !== PENDING) continue
    // A pending request hasn't been opened, so there is nothing to withdraw.
    replaceChangeRequest(updater, other, () => isOpen && withdraw(other))
  }
  return true
}

/** Closes a request because the one that is being opened replaces it. */
export function replaceChangeRequest(
  updater: DailyLogUpdater,
  other: ChangeRequest,
  withdraw: () => void = () => {},
) {
  // The previous id is put back at the end, so `withdraw` has to do its work synchronously.
  const { changeRequestId } = updater
  updater.changeRequestId = other.remoteId
  withdraw()
  rejectAutomatically(updater, other, ChangeRequestInvalidReasons.REPLACED)
  updater.changeRequestId = changeRequestId
}

const accepted =
  'Other change request has been accepted. However, the new one will be allowed to be created and opened.'

const outcomes: Record<string, string> = {
  [REJECTED]: 'Other change request has been rejected. Expect to create the new one and open it.',
  [ACCEPTED]: accepted,
  [PARTIALLY_ACCEPTED]: accepted,
  [LOCALLY_OPENED]:
    'Other change request is open and has an earlier creation date. Close the other one as invalid and expect to create the new one and open it.',
  [PENDING]:
    'Other change request has not been opened yet. Close the other one as invalid and expect to create the new one and open it.',
}
