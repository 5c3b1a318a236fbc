import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { assert } from 'app/core/assert'
import { MaxDaysToSyncChangeRequests } from 'app/models/log/changeRequestConstants'
import { LogDate } from 'app/models/log/LogDate'
import type { ChangeRequest } from 'app/models/ModelRegistry'
import * as storage from 'app/services/localStorage/changeRequests'
import type { AsyncAction } from 'app/types'
import { DELETE_CHANGE_REQUEST, SET_CHANGE_REQUESTS, UPDATE_CHANGE_REQUEST } from './types'

export * from './types'

export const updateChangeRequestInStore = (request: ChangeRequest) => ({
  type: UPDATE_CHANGE_REQUEST,
  request,
})

/** Returns the requests as they are within the transaction, because the store may be behind. */
export const getStoredRequests = ({ tx, userId }: DailyLogUpdater, date: string) =>
  tx.dispatch(storage.getChangeRequestsAtDates(userId!, [date]))

/** Loads the driver's change requests of the latest log days into the store. */
export const loadChangeRequests =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { carrier, user } = getState()
    assert(carrier && user, 'user or carrier missing')
    const dates = LogDate.latest(MaxDaysToSyncChangeRequests + 1, carrier)
    await db.dispatch(storage.getChangeRequestsAtDates(user.id!, dates), {
      // This runs before the next transaction. Later, it would overwrite the requests that the
      // transaction adds.
      onSuccess: async requests => {
        if (getState().user?.id === user.id) dispatch({ type: SET_CHANGE_REQUESTS, requests })
      },
    })
  }

export const deleteChangeRequest =
  (request: ChangeRequest): AsyncAction =>
  async ({ db, dispatch }) => {
    await db.dispatch(storage.deleteChangeRequest(request))
    dispatch({ type: DELETE_CHANGE_REQUEST, requestId: request.id! })
  }
