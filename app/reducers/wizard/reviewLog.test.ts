/*
 * Runs sequences of actions through the reducer and checks the final state. The table covers the
 * list of duty status events: how tokens are assigned, how events are sorted, and what saving and
 * restoring do. The other tests cover refused edits and the driver's decisions on change requests.
 */
import * as types from 'app/actions/reviewLog/types'
import type { ConvertedHeaderEdit, DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import { expect, test } from 'vitest'
import { type ReviewLogState, reviewLogWizardReducer } from './reviewLog'

/**
 * Adding 10 keeps the hour at two digits: `event(1)` is at 11:00 and `event(5)` at 15:00. Hours
 * from 0 to 13 work.
 */
const event = (hour: number, values: object = {}) =>
  ({ time: Temporal.Instant.from(`2024-03-05T${hour + 10}:00Z`), ...values }) as DutyStatusEvent

/**
 * The events at hours 1, 3 and 5 receive the tokens 0, 1 and 2.
 */
const load = {
  type: types.INIT_DUTY_STATUS_EVENTS,
  dutyStatusEvents: [event(1, { sequenceNo: 1 }), event(3, { sequenceNo: 2 }), event(5)],
}
/**
 * Without a token, the event carries undefined and the reducer assigns the next one.
 */
const insert = (hour: number, token?: number) => ({
  type: types.INSERT_DUTY_STATUS_EVENT,
  dutyStatusEvent: event(hour, { token }),
})
const edit = (token: number, hour: number) => ({
  type: types.EDIT_DUTY_STATUS_EVENT,
  dutyStatusEvent: event(hour, { token }),
})
/**
 * The reducer compares tokens only, so the time of these events doesn't matter.
 */
const remove = (...tokens: number[]) => ({
  type: types.DELETE_DUTY_STATUS_EVENTS,
  dutyStatusEvents: tokens.map(token => event(0, { token })),
})
const save = { type: types.SAVE_DUTY_STATUS_EVENTS }
const restore = { type: types.RESTORE_DUTY_STATUS_EVENTS }
const clear = { type: types.CLEAR_SAVED_DUTY_STATUS_EVENTS }

/**
 * Starting from undefined makes the reducer supply its initial state.
 */
const reduce = (...actions: { type: string }[]) =>
  actions.reduce<ReviewLogState | undefined>(reviewLogWizardReducer, undefined)!

// The third column lists the tokens in the order of the events, each followed by its edit state
// unless that is unedited. In the case about repeated tries, the first insertion takes token 3 and
// the restoration sets the counter back to 3. The second insertion takes 3 again and lands between
// hours 3 and 5, which gives '0 1 3new 2' and a counter of 4.
test.each([
  ['the tokens of loaded events start at 0', [load], '0 1 2', 3],
  ['an inserted event gets the next token', [load, insert(2)], '0 3new 1 2', 4],
  ['an inserted event keeps its own token', [load, insert(6, 7)], '0 1 2 7new', 4],
  ['edited events move to their time', [load, edit(2, 0)], '2edited 0 1', 3],
  ['a new event stays new', [load, insert(2), edit(3, 4)], '0 1 3new 2', 4],
  ['removing an unknown event changes nothing', [load, remove(1, 9)], '0 2', 3],
  ['restoring without a copy changes nothing', [load, remove(1), restore], '0 2', 3],
  ['restoring without a copy saves one', [load, remove(1), restore, insert(2), restore], '0 2', 3],
  [
    'every try starts from the saved copy',
    [load, save, insert(2), restore, insert(4)],
    '0 1 3new 2',
    4,
  ],
  ['a cleared copy can no longer be restored', [load, save, remove(1), clear, restore], '0 2', 3],
  [
    'loading events does not change the saved copy',
    [load, insert(2), save, load, restore],
    '0 3new 1 2',
    4,
  ],
])('%s', (_, actions, expected, nextToken) => {
  const { dutyStatusEvents, initialDutyStatusEvents, editEventToken } = reduce(...actions)
  const described = dutyStatusEvents.map(
    ({ token, editState }) => `${token}${editState === 'unedited' ? '' : editState}`,
  )
  expect(described.join(' ')).toBe(expected)
  expect(editEventToken).toBe(nextToken)
  // Each case begins with `load`, and no later action may replace the loaded array.
  expect(initialDutyStatusEvents).toBe(load.dutyStatusEvents)
})

test('an edit of an unknown event is refused', () => {
  expect(() => reduce(load, edit(9, 1))).toThrow('Cannot find the duty status event to update.')
})

// The decision marks one field as accepted. Its comment goes to the request with ID 4, whose own
// status stays unprocessed.
test('each header field is decided separately, and shares the comment of its request', () => {
  const fields = ['trailerInfo', 'shippingInfo'].map(field => ({ field, value: 'x' }))
  const logHeaderEdits = [{ id: 4, fields, responseComment: null } as ConvertedHeaderEdit]
  const decision = { field: 'shippingInfo', requestId: 4, status: 'accepted', responseComment: 'C' }
  const { fleetManagerLogHeaderEdits } = reduce(
    { type: types.SET_LOG_HEADER_EDITS, logHeaderEdits } as { type: string },
    { type: types.UPDATE_LOG_HEADER_FIELD, logHeaderField: decision } as { type: string },
  )
  expect(fleetManagerLogHeaderEdits).toMatchObject({
    issues: { 4: { status: 'unprocessed', responseComment: 'C' } },
    fields: [{ status: 'unprocessed' }, { status: 'accepted', requestId: 4 }],
  })
})

test('issues keep their decisions', () => {
  const logIssueType = 'assignEldEvents'
  const set = (logIssues: object[] | null) => ({
    type: types.SET_LOG_ISSUES,
    logIssueType,
    logIssues,
  })
  // Has no comment, so the reducer stores an empty string in place of null.
  const decide = (id: number) => ({
    type: types.UPDATE_LOG_ISSUE,
    logIssueType,
    logIssue: { id, status: 'rejected' },
  })
  const issues = [
    { id: 1, responseComment: null },
    { id: 2, status: 'accepted' },
  ]
  // The decision on ID 9 matches no issue and is ignored. Issue 2 keeps the status that it was
  // loaded with.
  expect(reduce(set(issues), decide(1), decide(9)).assignEldEvents).toEqual([
    { id: 1, status: 'rejected', responseComment: '' },
    { id: 2, status: 'accepted' },
  ])
  expect(reduce(set(null)).assignEldEvents).toEqual([])
})
