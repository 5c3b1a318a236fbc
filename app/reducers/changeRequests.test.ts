/*
 * Checks that the reducer keeps its two views of the change requests in step: `all` in the order
 * of storing, and `byDate` sorted. Each case lists the actions, then both expected views. The
 * whole state is compared, so an empty list left behind for a date would fail too.
 */
import { updateChangeRequestInStore } from 'app/actions/changeRequests/storedRequests'
import { DELETE_CHANGE_REQUEST, SET_CHANGE_REQUESTS } from 'app/actions/changeRequests/types'
import type { Action } from 'app/core/store'
import { ChangeRequest } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { changeRequestsReducer } from './changeRequests'

const at = (hour: string) => Temporal.Instant.from(`2024-03-05T${hour}:00Z`)
const request = (id: number | null, affectedDates: string[], values = {}) =>
  new ChangeRequest({ id, affectedDates, ...values })

/**
 * Without an end, this sorts before `long`, which starts at the same time.
 */
const days = request(1, ['03-05', '03-06', '03-07'], { startTime: at('08') })
const early = request(2, ['03-05'], { remoteId: 'r2' })
const long = request(3, ['03-05'], { startTime: at('08'), endTime: at('09') })
/**
 * Has both IDs of `early` but another date, so it must leave one list and enter another.
 */
const moved = request(2, ['03-06'], { remoteId: 'r2', startTime: at('10') })
/**
 * Has no local ID, so only `remoteId` can match it to `early`.
 */
const downloaded = request(null, ['03-05'], { remoteId: 'r2', startTime: at('11') })
const local = request(null, ['03-05'], { startTime: at('12') })

const set = { type: SET_CHANGE_REQUESTS, requests: [long, days, early] }
const remove = (requestId: number) => ({ type: DELETE_CHANGE_REQUEST, requestId })

test.each<[string, Action[], ChangeRequest[], Record<string, ChangeRequest[]>]>([
  [
    'requests without a start or an end come first',
    [set],
    [long, days, early],
    { '03-05': [early, days, long], '03-06': [days], '03-07': [days] },
  ],
  [
    'a deleted request disappears from every date',
    [set, remove(1)],
    [long, early],
    { '03-05': [early, long] },
  ],
  [
    'an update moves a request between dates',
    [set, updateChangeRequestInStore(moved)],
    [long, days, moved],
    { '03-05': [days, long], '03-06': [days, moved], '03-07': [days] },
  ],
  [
    'a request without a local ID is found by its backend ID',
    [updateChangeRequestInStore(early), updateChangeRequestInStore(downloaded)],
    [downloaded],
    { '03-05': [downloaded] },
  ],
  [
    'a request without any ID replaces nothing',
    [updateChangeRequestInStore(days), updateChangeRequestInStore(local)],
    [days, local],
    { '03-05': [days, local], '03-06': [days], '03-07': [days] },
  ],
])('%s', (_, actions, all, byDate) => {
  // The explicit `undefined` makes the reducer begin with its initial state. Without it, `reduce`
  // would take the first action as the state.
  expect(actions.reduce(changeRequestsReducer, undefined)).toEqual({ all, byDate })
})
