/*
 * Checks how driving time is offered to a co-driver, from the lock on the log to the answer,
 * including failures along the way. Each test opens a log book whose backend is a stub: it keeps
 * the requests it has accepted in an array and fails on demand. The tests dispatch `offer` to lock
 * and send, `poll` to ask the backend for the status, and `answer` to deliver what the co-driver
 * decided. They then compare the lock, the duty statuses, the recorded events and the toasts.
 */
import { routineWatcherSaga, takeEveryRoutine } from 'app/core/store'
import { call } from 'app/core/tasks'
import { formatInstant } from 'app/core/time/instant'
import { BackendError } from 'app/models/BackendError'
import { EditEldEventError } from 'app/models/log/EditEldEventError'
import type { Backend } from 'app/services/backend/types'
import { at, coDriver, date, openWithDay } from 'simulation/testing/changeRequests'
import { expect, test } from 'vitest'
import { maybeCreateRequestClosedChangeRequest } from './changeRequests'
import {
  createAssignDrivingTimeRequest,
  updateCoDriverDrivingTimeRequest,
} from './coDriverDrivingTimeRequest'
import { SET_USER } from './profile/types'
import { exchangeRoutine, setAutoSync } from './sync'

/**
 * Must equal the id that the first lock of the day gets, because `poll`, `answer` and `getLock`
 * all find the lock by it.
 */
const lockId = `${date}:1`
/**
 * Each entry is a status code and its start, so the driving (3) runs from 09:00 to 11:00. It is
 * the second event, hence sequence number 2 in the offer.
 */
const day = '4@08:00 3@09:00 4@11:00 1@12:00'

const offerUntil = (endTime: Temporal.Instant) =>
  createAssignDrivingTimeRequest({
    eldEventDate: date,
    eldEventSeqNo: 2,
    startTime: at('09:00'),
    endTime,
    coDriver: { remoteId: coDriver.id },
    requestComment: null,
  })
const offer = offerUntil(at('11:00'))

/**
 * One thunk serves all tests, since it reads the state anew on each dispatch.
 */
const poll = updateCoDriverDrivingTimeRequest(date, lockId)

/** Receives the co-driver's answer, like the sync does. */
const answer = (status: string) =>
  maybeCreateRequestClosedChangeRequest(date, 'closed', 1, coDriver, 'ok', {
    lock_instance_id: lockId,
    source_change_request_id: 'r',
    status,
  })

/** Opens a log book with a backend that can fail before or after it has accepted the request. */
async function openWithBackend(end = at('11:00')) {
  // The stub reads these codes at the time of each call, so a test can set them after the log book
  // is open.
  const failures: { sync?: string; before?: string; after?: string } = {}
  const requests: { status: string }[] = []
  const fail = (code?: string) => {
    if (code) throw new BackendError(code)
  }
  const request = {
    id: 'r',
    date,
    createdAt: '2024-03-05T18:00:00Z',
    status: 'PENDING',
    payload: {
      vehicle: {},
      eldEvents: [
        { event_type: 1, event_code: 3, event_time: '2024-03-05T15:00:00.000Z' },
        { event_type: 1, event_code: 4, event_time: formatInstant(end) },
      ],
    },
  }
  // `before` fails while the request isn't stored yet, `after` once it is. The caller sees an
  // error in both cases, but only in the second can the co-driver still answer.
  const backend = {
    async assignDrivingTimeToCoDriver() {
      // The sync may already be asking for the request at this point.
      await book.dispatch(poll)
      fail(failures.before)
      requests.push(request)
      fail(failures.after)
      return request
    },
    getCoDriverChangeRequests: async () => requests,
  }
  // The stub refers to `book` before this assignment. That works because its method only runs once
  // an offer is dispatched.
  const book = await openWithDay({ backend: backend as unknown as Backend })
  const { dispatch, getState, store, getLogs } = book
  store.runSaga(routineWatcherSaga)
  // Stands in for the real exchange, so that the upload before the request succeeds unless
  // `failures.sync` is set.
  store.runSaga(() =>
    takeEveryRoutine(exchangeRoutine, (..._: unknown[]) => call(async () => fail(failures.sync))),
  )
  dispatch(setAutoSync(true))
  dispatch({ type: SET_USER, user: getState().user!.clone({ accessToken: 'token' }) })
  const getLock = () => getLogs()[0].findLockByInstanceId(lockId)
  return { ...book, failures, requests, getLock }
}

// The last column counts toasts. Accepted driving disappears from the log, so 4@08:00 is followed
// directly by 4@11:00, while the other two answers leave the day as it was.
test.each([
  ['ACCEPTED', '4@08:00 4@11:00 1@12:00', 0],
  ['REJECTED', day, 1],
  ['INVALID', day, 1],
])('driving is locked until the co-driver answers with %s', async (status, statuses, toasts) => {
  const { dispatch, getState, getLock, getStatuses, getRequests, rebuildLogs, getLogs } =
    await openWithBackend()
  await dispatch(offer)
  expect(getLock()).toMatchObject({ isActive: true, startTime: at('09:00'), endTime: at('11:00') })
  // The first offer has locked 09:00, so a second one must be turned down instead of adding
  // another lock.
  await expect(dispatch(offer)).rejects.toThrow(EditEldEventError)
  expect(getStatuses()).toBe(day)

  await dispatch(answer(status))
  expect(getLock()?.isActive).toBe(false)
  expect(getStatuses()).toBe(statuses)
  // This is ACCEPTED for all three answers, so it must not be confused with the co-driver's answer
  // in `status`.
  expect(await getRequests()).toMatchObject([{ status: 'ACCEPTED', affectedDates: [date] }])
  expect(getState().notifications.toastNotifications).toHaveLength(toasts)
  expect(await rebuildLogs()).toEqual(getLogs())
})

// Of the driving from 09:00 to 11:00, only the first hour is handed over. The rest must remain as
// driving that starts at 10:00.
test('driving after the offered part stays in the log', async () => {
  const { dispatch, getLogs, getStatuses, rebuildLogs } = await openWithBackend(at('10:00'))
  await dispatch(offerUntil(at('10:00')))
  await dispatch(answer('ACCEPTED'))
  expect(getStatuses()).toBe('4@08:00 3@10:00 4@11:00 1@12:00')
  expect(await rebuildLogs()).toEqual(getLogs())
})

// If the lock were released while the co-driver can still accept, the driving would count twice.
test.each([
  ['the upload fails', { sync: 'ConnectionFailed' }, false],
  ['the backend refuses', { before: 'InvalidRequest' }, false],
  ['the request is lost', { before: 'ConnectionFailed' }, true],
  ['the response is lost', { after: 'ConnectionFailed' }, true],
  ['the response is invalid', { after: 'InternalError' }, true],
])('a lock survives a failure only if it is still needed: %s', async (_, failure, isKept) => {
  const { dispatch, failures, requests, getLock, getState, getStatuses } = await openWithBackend()
  Object.assign(failures, failure)
  await expect(dispatch(offer)).rejects.toThrow(BackendError)
  // A failed upload means that the request was never sent, and InvalidRequest is a refusal, so
  // both release the lock. ConnectionFailed and InternalError leave it open whether the backend
  // has the request.
  expect(getLock()?.isActive).toBe(isKept)
  expect(getState().busy.isBusy).toBe(false)
  if (!isKept) return
  await dispatch(poll)
  // The poll settles the doubt. With no request at the backend it releases the lock and shows one
  // toast; with one request it keeps the lock and shows none.
  expect(getLock()?.isActive).toBe(requests.length > 0)
  expect(getState().notifications.toastNotifications).toHaveLength(1 - requests.length)
  // A request that seemed lost may still have arrived, after the lock was released.
  await dispatch(answer('ACCEPTED'))
  expect(getStatuses()).toBe('4@08:00 4@11:00 1@12:00')
})

test('checking an offer again only records what has changed', async () => {
  const { dispatch, requests, getEvents, getLock } = await openWithBackend()
  await dispatch(offer)
  const events = await getEvents()
  // The offer has already recorded the PENDING status, and a missing response comment counts as
  // null, so this poll finds no news and must not add an event.
  await dispatch(poll)
  expect(await getEvents()).toEqual(events)
  requests[0] = { ...requests[0], status: 'ACCEPTED' }
  await dispatch(poll)
  expect(getLock()?.properties).toMatchObject({ changeRequest: { status: 'ACCEPTED' } })
})
