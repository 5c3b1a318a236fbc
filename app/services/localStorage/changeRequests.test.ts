/*
 * Checks the queries for change requests, and how saving decides between a new row and an existing
 * one. The tests rely on local IDs being given in the order of saving, starting at 1, and name the
 * expected requests by those IDs.
 */
import {
  AssignLocalEldEvents,
  ChangeRequest,
  ChangeRequestClosed,
} from 'app/models/log/ChangeRequests'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as changeRequests from './changeRequests'

type Values = Partial<Pick<ChangeRequestClosed, 'date' | 'status' | 'remoteId' | 'userId'>>

const makeRequest = (values: Values) =>
  new ChangeRequestClosed({ userId: 1, ...values, payload: new ChangeRequestClosed.Payload() })

test('change requests are found by ID, date and status', async () => {
  const db = await openTestDatabase()
  const { LOCALLY_OPENED, ACCEPTED } = ChangeRequestStatus
  const local = { userId: 1, date: '2024-03-02', payload: new AssignLocalEldEvents.Payload() }
  // These get the IDs 1 to 5. Request 4 shares its backend ID with request 1 but belongs to
  // another driver, so both must remain.
  await saveAll(db, [
    ...[
      { date: '2024-03-03', remoteId: 'request-1' },
      { date: '2024-03-01', status: LOCALLY_OPENED },
      { date: '2024-03-02', status: ACCEPTED },
      { date: '2024-03-02', userId: 2, remoteId: 'request-1' },
    ].map(values => changeRequests.saveChangeRequest(makeRequest(values))),
    changeRequests.saveChangeRequest(new AssignLocalEldEvents(local)),
  ])
  // Lists are compared in order: 2 is from March 1 and comes before 1, from March 3. Request 3 is
  // accepted, so it is never pending, and 5 only appears when local requests are included.
  const cases = [
    [changeRequests.getChangeRequestById(3), 3],
    [changeRequests.findChangeRequestByRemoteId(2, 'request-1'), 4],
    [changeRequests.findChangeRequestByRemoteId(1, 'request-2'), null],
    [changeRequests.getChangeRequestsAtDates(1, ['2024-03-03', '2024-03-01']), [2, 1]],
    [changeRequests.getChangeRequestsAtDates(1, []), []],
    [changeRequests.getPendingChangeRequests(1), [2, 1]],
    [changeRequests.getPendingChangeRequests(1, false), [2, 5, 1]],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)
  await expect(db.dispatch(changeRequests.getChangeRequestById(6))).rejects.toThrow('found 0')
})

test('a change request from the backend replaces the stored one with the same backend ID', async () => {
  const db = await openTestDatabase()
  const request = makeRequest({ remoteId: 'request-1' })
  const saved = await db.dispatch(changeRequests.saveChangeRequest(request))
  // Made from `request` and not from `saved`, so that the backend ID leads to row 1.
  const closed = request.clone({ status: ChangeRequestStatus.ACCEPTED })
  await db.dispatch(changeRequests.saveChangeRequest(closed))
  // The other driver gets a separate row, which the deletion for driver 2 counts below.
  await db.dispatch(changeRequests.saveChangeRequest(request.clone({ userId: 2 })))
  expect(await db.dispatch(changeRequests.getChangeRequestById(1))).toEqual(closed.clone({ id: 1 }))

  // `saved` has the ID 1 and the earlier status, so this update takes the acceptance back.
  await db.dispatch(changeRequests.updateChangeRequest(saved))
  expect(await db.dispatch(changeRequests.getChangeRequestById(1))).toEqual(saved)
  expect(await db.dispatch(changeRequests.deleteChangeRequest(saved))).toBe(1)
  expect(await db.dispatch(changeRequests.deleteAllChangeRequests(2))).toBe(1)
  // The check runs while the operation is built, so the call itself throws and nothing is
  // dispatched.
  expect(() => changeRequests.saveChangeRequest(new ChangeRequest())).toThrow(
    'changeRequest.userId is required',
  )
})
