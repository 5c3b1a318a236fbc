/*
 * Rewrites the event numbers in stored requests about local unidentified driving, within the
 * caller's transaction, and saves only the requests that name one of the given events.
 */
import type { StorageOperation } from 'app/core/database'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import { ChangeRequests, type DailyLogEvent } from 'app/models/ModelRegistry'
import {
  getPendingChangeRequests,
  updateChangeRequest,
} from 'app/services/localStorage/changeRequests'

const { AssignLocalEldEvents } = ChangeRequests

/** Updates this phone's pending requests about ELD events that got new numbers. */
export const moveRequests =
  (
    userId: number,
    events: readonly DailyLogEvent[],
    moveNo: (no: number) => number,
  ): StorageOperation<void> =>
  async tx => {
    const numbers = getAddedNumbers(events)
    for (const request of await tx.dispatch(getPendingChangeRequests(userId, false))) {
      if (!(request instanceof AssignLocalEldEvents)) continue
      const { eldEventSeqNos } = request.payload
      // One match is enough, and then `moveNo` is applied to all numbers of the request, so it
      // must also give the right result for those that didn't move.
      if (!eldEventSeqNos.some(no => numbers.includes(no))) continue
      const payload = request.payload.clone({ eldEventSeqNos: eldEventSeqNos.map(moveNo) })
      await tx.dispatch(updateChangeRequest(request.clone({ payload })))
    }
  }
