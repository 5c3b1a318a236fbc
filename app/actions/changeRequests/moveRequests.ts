import type { StorageOperation } from 'app/core/database'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import { ChangeRequests, type DailyLogEvent } from 'app/models/ModelRegistry'
import {
  deleteChangeRequest,
  getPendingChangeRequests,
  saveChangeRequest,
} from 'app/services/localStorage/changeRequests'

const { AssignLocalEldEvents } = ChangeRequests

type Request = ChangeRequests.AssignLocalEldEvents

/** Those of this phone that wait for an answer and have written some of the events. */
export const getRequestsAbout =
  (userId: number, events: readonly DailyLogEvent[]): StorageOperation<Request[]> =>
  async tx => {
    const pending = await tx.dispatch(getPendingChangeRequests(userId, false))
    const numbers = getAddedNumbers(events)
    return pending
      .filter(request => request instanceof AssignLocalEldEvents)
      .filter(({ payload }) => payload.eldEventSeqNos.some(no => numbers.includes(no)))
  }

/** Lets requests follow their ELD events, which have got other numbers. */
export const moveRequests =
  (requests: readonly Request[], moveNo: (no: number) => number): StorageOperation<void> =>
  async tx => {
    for (const request of requests) {
      const eldEventSeqNos = request.payload.eldEventSeqNos.map(moveNo)
      const payload = request.payload.clone({ eldEventSeqNos })
      await tx.dispatch(deleteChangeRequest(request))
      await tx.dispatch(saveChangeRequest(request.clone({ id: null, payload })))
    }
  }
