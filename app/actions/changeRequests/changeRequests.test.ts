/*
 * Takes change requests from their opening to the driver's answer, in a log book that
 * `openWithDay` provides. Its day has the statuses 4@08:00 3@09:00 4@11:00 1@12:00, written as
 * code@time, with the sequence numbers 1 to 4 and recorded driving from 09:00 to 11:00. The tests
 * open requests with the helpers below, answer them through `processChangeRequests`, and compare
 * the statuses, the stored requests and the events. Times that end in `Z` are six hours ahead of
 * the log's, so 15:00Z is 09:00.
 */
import { addEldEvent, deleteEldEvent, maybeCreateDailyLog } from 'app/actions/dailyLog'
import { ChangeRequestError } from 'app/models/log/ChangeRequestError'
import {
  type ConvertedEventEdit,
  convertChangeRequest,
  convertLogDay,
} from 'app/models/log/dailyLogUtils'
import { losesDriving, mergeAcceptedEventEdits } from 'app/models/log/reviewPreview'
import { ChangeRequests, type DailyLog } from 'app/models/ModelRegistry'
import { deleteAllChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  at,
  coDriver,
  date,
  dutyStatus,
  manager,
  openWithDay,
  vehicle,
} from 'simulation/testing/changeRequests'
import { checkLogBook } from 'simulation/testing/checkLogBook'
import { expect, test } from 'vitest'
import {
  addLocalUnidentifiedEvents,
  maybeCreateAssignEldEventsChangeRequest,
  maybeCreateEditEldEventChangeRequest,
  maybeCreateEditHeaderFieldsChangeRequest,
  maybeCreateUnidentifiedChangeRequest,
  processChangeRequests,
} from '.'

type EditArguments = Parameters<typeof maybeCreateEditEldEventChangeRequest>

/**
 * Requests an edit of an event on the test day. With a `sequence_no` it changes that event,
 * without one it creates a new event.
 */
const editEvent = (remoteId: string, edit: EditArguments[5], createdAt?: Temporal.Instant) =>
  maybeCreateEditEldEventChangeRequest(date, remoteId, 1, manager, 'why', edit, createdAt)

const editHeader = (
  remoteId: string,
  values: object,
  createdAt?: Temporal.Instant,
  logDate = date,
) => {
  // Turns `{ trailerInfo: 'T' }` into `[{ field: 'trailerInfo', value: 'T' }]`.
  const fields = Object.entries(values).map(([field, value]) => ({ field, value }))
  return maybeCreateEditHeaderFieldsChangeRequest(
    logDate,
    remoteId,
    1,
    manager,
    null,
    fields,
    createdAt,
  )
}

/**
 * Offers events from the co-driver's log. They are in this driver's log at once, but inactive
 * until accepted.
 */
const assign = (remoteId: string, ...events: ReturnType<typeof dutyStatus>[]) =>
  maybeCreateAssignEldEventsChangeRequest(date, remoteId, 1, coDriver, null, vehicle, events)

/**
 * Offers unidentified events, which have no requester. Accepting them copies the events instead of
 * only changing their status.
 */
const assume = (remoteId: string, ...events: ReturnType<typeof dutyStatus>[]) =>
  maybeCreateUnidentifiedChangeRequest(date, remoteId, 1, vehicle, events)

const replaced = 'Change request has been replaced by new one.'

// The creation time decides, not the order of arrival. An older request that is already open is
// closed when the newer one comes, and an older one that comes later is refused on opening, hence
// the two comments.
test.each([
  ['with the older one first', ['old', 'new'], `Auto-rejection: ${replaced}`],
  ['with the newer one first', ['new', 'old'], `Auto-rejection on opening CR: ${replaced}`],
])('only the newer request for a change stays open, %s', async (_, order, responseComment) => {
  const { dispatch, getRequests, getState, getLogs, rebuildLogs } = await openWithDay()
  const createdAt = { old: at('10:00'), new: at('11:00') }
  // Each round opens two requests, one for a header field and one for event 2, so that both kinds
  // compete with their counterparts.
  for (const age of order as ('old' | 'new')[]) {
    await dispatch(editHeader(`header ${age}`, { trailerInfo: age }, createdAt[age]))
    await dispatch(editEvent(`event ${age}`, { sequence_no: 2, annotation: age }, createdAt[age]))
  }
  // Older than all the others, but for a different field, so it competes with none of them and
  // must stay open.
  await dispatch(editHeader('other field', { shippingInfo: 'S' }, at('09:00')))
  const requests = await getRequests()
  const find = (remoteId: string) => requests.find(request => request.remoteId === remoteId)
  for (const kind of ['header', 'event']) {
    expect(find(`${kind} old`)).toMatchObject({ status: 'INVALID', responseComment })
    expect(find(`${kind} new`)).toMatchObject({ status: 'LOCALLY_OPENED' })
  }
  expect(find('other field')?.status).toBe('LOCALLY_OPENED')
  // Two header edits, two event edits and the one for the other field: replaced requests are
  // closed, not removed.
  expect(getState().changeRequests.all).toHaveLength(5)
  // Status 3 marks the proposed events that still wait for an answer. The one of the replaced
  // request must not be among them.
  const open = getLogs()[0].eldEvents.filter(event => event.eventRecordStatus === 3)
  expect(open.map(event => event.annotation)).toEqual(['new'])
  expect(await rebuildLogs()).toEqual(getLogs())
})

/**
 * Has no `sequence_no`, so an edit with these values creates an event.
 */
const create = { event_type: 1, event_code: 2 }

// The recorded driving starts at 15:00:00Z. An event 2 s later is too close to it, while 3 s are
// enough. 06:00Z on 2024-03-06 is midnight in the log, so it already belongs to the next day.
test.each([
  ['2 s from another', { ...create, event_time: '2024-03-05T15:00:02Z' }, 'New ELD event overlaps'],
  ['3 s from another', { ...create, event_time: '2024-03-05T15:00:03Z' }, null],
  ['an unknown event', { sequence_no: 99, event_code: 2 }, 'Source ELD event for editing does not'],
  ['no duty status', { event_type: 5, event_code: 1 }, 'New ELD event has invalid type.'],
  ['on the next day', { ...create, event_time: '2024-03-06T06:00:00Z' }, 'New ELD event is not'],
])('an edit is opened only if it is possible: %s', async (_, edit, problem) => {
  const { dispatch, getRequests, getStatuses } = await openWithDay()
  await dispatch(editEvent('r', edit))
  const [{ status, responseComment }] = await getRequests()
  expect(status).toBe(problem ? 'INVALID' : 'LOCALLY_OPENED')
  if (problem) expect(responseComment).toContain(`Auto-rejection on opening CR: ${problem}`)
  // Opening an edit never changes the statuses that count, whether it was possible or not.
  expect(getStatuses()).toBe('4@08:00 3@09:00 4@11:00 1@12:00')
})

test("a request with unknown header fields isn't stored, so that it is offered again", async () => {
  const { dispatch, getRequests } = await openWithDay()
  // Neither request throws. They just leave no trace, unlike an impossible event edit, which is
  // stored as invalid.
  await dispatch(editHeader('r', { isSigned: true }))
  await dispatch(editHeader('r', { 'driver.shoeSize': 9 }))
  expect(await getRequests()).toEqual([])
})

test('only the accepted header fields change', async () => {
  const { dispatch, getRequests, getLogs, getEvents } = await openWithDay()
  await dispatch(editHeader('r', { trailerInfo: 'T', shippingInfo: 'S' }))
  const [request] = await getRequests()
  // The status of each field decides what is applied. The status of the whole request only tells
  // that the answers differ.
  const fields = [
    { field: 'trailerInfo', value: 'T', status: 'accepted' },
    { field: 'shippingInfo', value: 'S', status: 'rejected' },
  ]
  const status = 'PARTIALLY_ACCEPTED'
  await dispatch(processChangeRequests([{ request, status, fields, comment: 'so' }]))
  expect(getLogs()[0]).toMatchObject({ trailerInfo: 'T', shippingInfo: '' })
  // `toMatchObject` compares the length of arrays, so this also proves that the rejected field
  // isn't in the edit. The edit has to come before the closing.
  expect((await getEvents()).slice(-2)).toMatchObject([
    { type: 'EDIT_HEADER_FIELDS', changeRequestId: 'r', payload: { fields: [{ value: 'T' }] } },
    { type: 'CLOSE_CHANGE_REQUEST', payload: { status, responseComment: 'so' } },
  ])
})

test('an answer that is sent twice changes nothing the second time', async () => {
  const { dispatch, getRequests, getStatuses, getEvents, getState } = await openWithDay()
  // Event 3 is the status 4@11:00, which becomes 2@11:00 once the edit is accepted.
  await dispatch(editEvent('r', { sequence_no: 3, event_code: 2 }))
  const [request] = await getRequests()
  // Is dispatched twice with the same copy of the request, which still says that it is open. Only
  // the stored request shows that it has been answered.
  const accept = processChangeRequests([{ request, status: 'ACCEPTED' }])
  await dispatch(accept)
  expect(getStatuses()).toBe('4@08:00 3@09:00 2@11:00 1@12:00')
  const events = await getEvents()
  await expect(dispatch(accept)).rejects.toThrow('got status ACCEPTED')
  // While the answer is being uploaded, the backend may offer the request again. That changes
  // nothing, either.
  await dispatch(editEvent('r', { sequence_no: 3, event_code: 2 }))
  expect(await getEvents()).toEqual(events)
  // The second answer failed, and the spinner must disappear nevertheless.
  expect(getState().busy.isBusy).toBe(false)
})

// The new statuses get the numbers 5, 6 and 7, with the codes 1, 3 and 4. Editing only 5 to code 2
// must therefore give 2, 3, 4 in this order, and the order in which the edits are accepted must
// not matter.
test.each([
  ['the first', [5], '2@12:00 3@12:00 4@12:00'],
  ['the first and the last', [5, 7], '2@12:00 3@12:00 2@12:00'],
  ['the last and the first', [7, 5], '2@12:00 3@12:00 2@12:00'],
  ['all', [5, 6, 7], '2@12:00 2@12:00 2@12:00'],
])(
  'editing %s of three statuses with the same time keeps their order',
  async (_, edited, expected) => {
    const { dispatch, getRequests, getStatuses, getState, getLogs, rebuildLogs } =
      await openWithDay()
    // Event 4 is the status at 12:00. Without it, the three new ones are the only statuses at that
    // time.
    await dispatch(deleteEldEvent(4, date))
    for (const code of [1, 3, 4]) await dispatch(addEldEvent(dutyStatus(code, at('12:00')), date))
    for (const sequence_no of edited) {
      await dispatch(editEvent(`${sequence_no}`, { sequence_no, event_code: 2 }))
    }
    const requests = await getRequests()
    // Taken before any answer, because the preview has to start from the same logs that the driver
    // sees when deciding.
    const { dailyLogs } = getState()
    const issues = requests.map(request => ({
      ...(convertChangeRequest(request, dailyLogs) as ConvertedEventEdit),
      status: 'accepted',
    }))
    // The preview merges all edits in one step, while the loop below carries them out one by one.
    // Both must lead to the same statuses.
    const preview = mergeAcceptedEventEdits(convertLogDay(date, dailyLogs), issues)
    // Each request is accepted in a separate review, as by a driver who leaves some for later.
    for (const request of requests) {
      await dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }]))
    }
    expect(getStatuses()).toBe(`4@08:00 3@09:00 4@11:00 ${expected}`)
    const { dutyStatusEvents } = convertLogDay(date, getState().dailyLogs)
    const getStatus = (event: { dutyStatus: string }) => event.dutyStatus
    expect(preview.dutyStatusEvents.map(getStatus)).toEqual(dutyStatusEvents.map(getStatus))
    expect(await rebuildLogs()).toEqual(getLogs())
  },
)

// Event 2 starts the recorded driving at 09:00. The cut at 16:00Z is at 10:00, in the middle of
// it. The yard moves start before it, at 08:30 and at 23:00 on the day before, and would still
// apply when the driving begins.
test.each([
  ['made off duty', { sequence_no: 2, event_code: 1 }],
  ['deleted', { sequence_no: 2, event_status: 2 }],
  ['cut short', { ...create, event_time: '2024-03-05T16:00:00Z' }],
  [
    'turned into a yard move by an earlier event',
    { event_type: 3, event_code: 2, event_time: '2024-03-05T14:30:00Z' },
  ],
  [
    'turned into a yard move by an event on the day before',
    { event_type: 3, event_code: 2, event_time: '2024-03-05T05:00:00Z' },
    '2024-03-04',
  ],
])("an edit can't be accepted if recorded driving would be %s", async (_, edit, day = date) => {
  const { dispatch, getState, getStatuses } = await openWithDay()
  // Calls the action directly, because `editEvent` always uses the test day, and one case edits
  // the log of the day before.
  await dispatch(maybeCreateEditEldEventChangeRequest(day, 'r', 1, manager, null, edit))
  const { changeRequests, dailyLogs } = getState()
  const [request] = changeRequests.all
  const issue = { ...convertChangeRequest(request, dailyLogs), status: 'unprocessed' }
  const days = dailyLogs.all.map(log => convertLogDay(log.date, dailyLogs))
  // The review screen's check has to predict the refusal that follows, so that the driver isn't
  // offered an answer that fails.
  expect(losesDriving(days, [issue], issue)).toBe(true)
  await expect(dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }]))).rejects.toThrow(
    'driving that your ELD recorded',
  )
  // Works only because the refused answer has left the request open.
  await dispatch(processChangeRequests([{ request, status: 'REJECTED' }]))
  expect(getStatuses()).toBe('4@08:00 3@09:00 4@11:00 1@12:00')
})

test('an edit whose event is gone is rejected, and the driver is notified', async () => {
  const { dispatch, getRequests, getState, getLogs } = await openWithDay()
  await dispatch(editEvent('r', { sequence_no: 2, event_code: 4 }))
  const [request] = await getRequests()
  // The event disappears after the edit was opened, so the problem can only show up when the
  // driver answers.
  await dispatch(deleteEldEvent(2, date))
  // Turns the rejection into a value, so that the error's code can be checked.
  const error = await dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }])).catch(
    error => error,
  )
  expect(ChangeRequestError.matchesCode(error, 'EDIT_ELD_EVENT_NOT_FOUND')).toBe(true)
  const comment = 'Auto-rejection on accepting CR: Source ELD event for editing does not exist.'
  expect(getState().changeRequests.all).toMatchObject([
    { status: 'INVALID', responseComment: comment },
  ])
  // The day had four events, so the proposed one got number 5. It must not stay open after its
  // request was closed.
  expect(getLogs()[0].eldEvents.find(event => event.sequenceNo === 5)?.eventRecordStatus).toBe(4)
})

test("a request that was already opened in the downloaded logs isn't added to them again", async () => {
  const { db, dispatch, getRequests, getState, getEvents } = await openWithDay()
  // Is used by two of the openings, which must each recognize their own events in the logs.
  const driving = [dutyStatus(3, at('13:00')), dutyStatus(4, at('14:00'))]
  const openings = [
    editHeader('header', { trailerInfo: 'T' }),
    editEvent('edit', { sequence_no: 2, annotation: 'A' }),
    editEvent('deletion', { sequence_no: 3, event_status: 2 }),
    editEvent('creation', { ...create, event_time: '2024-03-05T23:00:00Z' }),
    assign('assignment', ...driving),
    maybeCreateUnidentifiedChangeRequest(date, 'unidentified', 1, vehicle, driving),
  ]
  for (const opening of openings) await dispatch(opening)
  const events = await getEvents()
  // Compares only what the opening determines. The JSON text also turns the models into plain
  // values, so that two separately built payloads can be equal.
  const describe = async () =>
    (await getRequests()).map(({ remoteId, status, affectedDates, payload }) =>
      JSON.stringify({ remoteId, status, affectedDates, payload }),
    )
  const requests = await describe()
  // Removes the requests but leaves the logs and their events, as on a device that has just
  // downloaded them.
  await db.dispatch(deleteAllChangeRequests(getState().user!.id!))
  // The second round has to find the openings in the logs: it adds no events and builds the same
  // requests again.
  for (const opening of openings) await dispatch(opening)
  expect(await getEvents()).toEqual(events)
  expect(await describe()).toEqual(requests)
})

test("accepted driving replaces the driver's own statuses in that time", async () => {
  const { dispatch, getRequests, getStatuses, getLogs, rebuildLogs } = await openWithDay()
  await dispatch(assign('r', dutyStatus(3, at('08:30')), dutyStatus(4, at('11:30'))))
  // Only offered so far, so the day is unchanged.
  expect(getStatuses()).toBe('4@08:00 3@09:00 4@11:00 1@12:00')
  const [request] = await getRequests()
  await dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }]))
  // The recorded driving from 09:00 to 11:00 lies completely within the accepted time, so its
  // start and end give way to 08:30 and 11:30.
  expect(getStatuses()).toBe('4@08:00 3@08:30 4@11:30 1@12:00')
  expect(await rebuildLogs()).toEqual(getLogs())
})

// Here the accepted driving ends while the recorded driving starts or is still going on. With
// 09:30 to 10:00, the start at 09:30 is added, but the end at 10:00 has no effect, so the driving
// lasts until the recorded end at 11:00.
test.each([
  ['08:30', '09:00', '4@08:00 3@08:30 3@09:00 4@11:00 1@12:00'],
  ['08:30', '09:30', '4@08:00 3@08:30 3@09:00 4@11:00 1@12:00'],
  ['09:30', '10:00', '4@08:00 3@09:00 3@09:30 4@11:00 1@12:00'],
  ['10:30', '11:00', '4@08:00 3@09:00 3@10:30 4@11:00 1@12:00'],
])(
  'recorded driving continues after driving accepted from %s to %s',
  async (start, end, expected) => {
    // Both kinds of offer must give the same result, although one only activates the events and
    // the other copies them.
    for (const offer of [assign, assume]) {
      const { dispatch, getRequests, getStatuses } = await openWithDay()
      await dispatch(offer('r', dutyStatus(3, at(start)), dutyStatus(4, at(end))))
      const [request] = await getRequests()
      await dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }]))
      expect(getStatuses()).toBe(expected)
    }
  },
)

test('driving that started on the day before is offered as one request', async () => {
  const book = await openWithDay()
  const { dispatch, getRequests, getLogs } = book
  // 23:00 on 2024-03-04, so the events belong to two logs, and the first one lies before the
  // request's own date.
  const start = at('00:00').subtract({ hours: 1 })
  await dispatch(assign('r', dutyStatus(3, start), dutyStatus(4, at('01:00'))))
  expect(await getRequests()).toMatchObject([{ affectedDates: ['2024-03-04', date] }])
  const vehicles = getLogs().flatMap(log => log.vehicles.filter(({ vehicleVin }) => vehicleVin))
  // Both logs refer to the same entry, which was added to the earlier one. A second entry for the
  // later day would be wrong.
  expect(vehicles.map(({ instanceId }) => instanceId)).toEqual(['2024-03-04:1', '2024-03-04:1'])
  await checkLogBook(book)
})

test('the driving that was accepted last counts where two requests overlap', async () => {
  const { dispatch, getRequests, getStatuses } = await openWithDay()
  await dispatch(assign('a', dutyStatus(3, at('13:00')), dutyStatus(4, at('15:00'))))
  await dispatch(assign('b', dutyStatus(3, at('14:00')), dutyStatus(4, at('16:00'))))
  const requests = await getRequests()
  await dispatch(processChangeRequests(requests.map(request => ({ request, status: 'ACCEPTED' }))))
  // The driving of `b` starts at 14:00, within that of `a`. The end of `a` at 15:00 gives way, and
  // both starts remain, so the driving lasts from 13:00 to 16:00.
  expect(getStatuses()).toBe('4@08:00 3@09:00 4@11:00 1@12:00 3@13:00 3@14:00 4@16:00')
})

test("incomplete driving isn't accepted, and the driver is notified", async () => {
  const { dispatch, getRequests, getStatuses } = await openWithDay()
  await dispatch(assign('r', dutyStatus(3, at('08:30')), dutyStatus(4, at('11:30'))))
  // The offered events got the numbers 5 and 6. This removes the end of the driving and leaves its
  // start.
  await dispatch(deleteEldEvent(6, date))
  const [request] = await getRequests()
  const answer = processChangeRequests([{ request, status: 'ACCEPTED' }])
  await expect(dispatch(answer)).rejects.toMatchObject({ code: 'INVALID_ASSIGNED_ELD_EVENTS' })
  // The start was found but must not be accepted alone, since that would be driving without an
  // end.
  expect(getStatuses()).toBe('4@08:00 3@09:00 4@11:00 1@12:00')
  expect((await getRequests())[0].status).toBe('INVALID')
})

/**
 * Offers driving that the ELD recorded without a driver. The dates aren't given, but have to
 * follow from the times of the events.
 */
const recorded = (...events: ReturnType<typeof dutyStatus>[]) => {
  const { AssignLocalEldEvents } = ChangeRequests
  const payload = new AssignLocalEldEvents.Payload({ vehicle, eldEvents: events })
  return addLocalUnidentifiedEvents([new AssignLocalEldEvents({ payload })])
}

test('unidentified driving counts once the driver has assumed it', async () => {
  const { dispatch, getRequests, getStatuses, getLogs } = await openWithDay()
  // From 23:30 to 00:30, so that the end falls on the next day.
  const [start, end] = [at('23:30'), at('23:30').add({ hours: 1 })]
  await dispatch(recorded(dutyStatus(3, start), dutyStatus(4, end)))
  const day = '4@08:00 3@09:00 4@11:00 1@12:00'
  // Unidentified driving is in the logs already, but must not count among the driver's statuses.
  expect(getStatuses()).toBe(day)
  const ids = (log: DailyLog) => log.eldEvents.map(event => event.vehicleInstanceId).slice(-1)
  // The day already has a vehicle entry, so the new one gets number 2, and the event on the next
  // day refers to it as well.
  expect(getLogs().map(ids)).toEqual([[`${date}:2`], [`${date}:2`]])

  const [request] = await getRequests()
  expect(request).toMatchObject({ affectedDates: [date, '2024-03-06'], startTime: start })
  await dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }]))
  expect(getStatuses()).toBe(`${day} 3@23:30 4@00:30`)
  // After the driver has assumed the events, the recorded originals must no longer count as
  // unidentified in either log.
  expect(getLogs().map(log => log.hasUnidentifiedEldEvents)).toEqual([false, false])
})

test('driving that reaches a third day is refused completely', async () => {
  const { dispatch, getRequests, getEvents } = await openWithDay()
  await dispatch(maybeCreateDailyLog('2024-03-07'))
  const events = await getEvents()
  // Starts at 10:00 on 2024-03-05 and ends 48 hours later, on 2024-03-07, so it touches three
  // dates.
  const long = recorded(dutyStatus(3, at('10:00')), dutyStatus(4, at('10:00').add({ hours: 48 })))
  await expect(dispatch(long)).rejects.toThrow('spans more than two days, from 2024-03-05')
  // The refusal must not leave half of the work behind, such as a vehicle entry or only the first
  // event.
  expect(await getEvents()).toEqual(events)
  expect(await getRequests()).toEqual([])
})

test.each([
  ['ahead of the clocks', { minutes: 31 }],
  ['a month ahead', { hours: 30 * 24 }],
  ['older than the logs', { hours: -17 * 24 }],
])("a request about driving %s isn't opened", async (_, difference) => {
  const { dispatch, getEvents, getRequests } = await openWithDay()
  const events = await getEvents()
  // Relative to the current time, because the limits for the future and the past depend on the
  // clock.
  const end = Temporal.Now.instant().add(difference)
  const driving = [dutyStatus(3, end.subtract({ minutes: 10 })), dutyStatus(4, end)]
  // None of these requests throws. They are skipped without an event or a stored request,
  // whichever way they arrive.
  await dispatch(recorded(...driving))
  await dispatch(assign('assignment', ...driving))
  await dispatch(maybeCreateUnidentifiedChangeRequest(date, 'driving', 1, vehicle, driving))
  await dispatch(editHeader('header', { trailerInfo: 'T' }, undefined, '2024-03-08'))
  expect(await getEvents()).toEqual(events)
  expect(await getRequests()).toEqual([])
})
