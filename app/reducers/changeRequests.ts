/*
 * Stores a driver's change requests twice, as one full list and as a sorted list for each log
 * date. Each handler works out the new full list and passes it to `replaceAll` with the requests
 * that changed, so that only the dates they affect are rebuilt.
 */
import {
  DELETE_CHANGE_REQUEST,
  SET_CHANGE_REQUESTS,
  UPDATE_CHANGE_REQUEST,
} from 'app/actions/changeRequests/types'
import { on } from 'app/core/store'
import { sortChangeRequests } from 'app/models/log/dailyLogUtils'
import type { ChangeRequest } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

type ChangeRequests = readonly ChangeRequest[]

export interface ChangeRequestsState {
  /** By the log dates that they affect. A date without requests has no entry. */
  byDate: Readonly<Record<string, ChangeRequests>>
  all: ChangeRequests
}

const initialState: ChangeRequestsState = { byDate: {}, all: [] }

/**
 * Setting the requests starts from the empty state, so that no date of the earlier list survives.
 */
export const changeRequestsReducer = createDriverReducer<ChangeRequestsState>(
  [
    on(SET_CHANGE_REQUESTS, (_, { requests }) => replaceAll(initialState, requests, requests)),
    on(DELETE_CHANGE_REQUEST, (state, { requestId }) => {
      const removed = state.all.filter(({ id }) => id === requestId)
      const kept = state.all.filter(({ id }) => id !== requestId)
      return removed.length > 0 ? replaceAll(state, kept, removed) : state
    }),
    on(UPDATE_CHANGE_REQUEST, (state, { request }) => {
      const old = findStored(state.all, request)
      if (!old) return replaceAll(state, [...state.all, request], [request])
      const all = state.all.map(other => (other === old ? request : other))
      // Both versions count as changed. If a request moves from 03-05 to 03-06, the old one clears
      // the first date and the new one fills the second.
      return replaceAll(state, all, [old, request])
    }),
  ],
  initialState,
)

function findStored(all: ChangeRequests, { id, remoteId }: ChangeRequest) {
  // Null must not match null, or two requests without a local ID would replace each other.
  const sameId = id === null ? undefined : all.find(other => other.id === id)
  // Requests made on the phone have no backend ID, so they can't be matched by it.
  return sameId ?? (remoteId === null ? undefined : all.find(other => other.remoteId === remoteId))
}

/** Rebuilds the lists of the dates that the changed requests affect. */
function replaceAll(
  state: ChangeRequestsState,
  all: ChangeRequests,
  changed: ChangeRequests,
): ChangeRequestsState {
  const byDate = { ...state.byDate }
  for (const date of new Set(changed.flatMap(request => request.affectedDates ?? []))) {
    const requests = all.filter(request => request.affectedDates?.includes(date))
    // This sorts in place, which is fine for the new array from `filter` and leaves the order of
    // `all` alone.
    sortChangeRequests(requests)
    if (requests.length > 0) byDate[date] = requests
    else delete byDate[date]
  }
  return { byDate, all }
}
