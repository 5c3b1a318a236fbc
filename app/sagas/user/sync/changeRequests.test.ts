/*
 * Plays the office, the backend and one or two phones of the same driver to check the life of a
 * change request: asked by the office or proposed on a phone, downloaded by a forced sync,
 * answered with processChangeRequest and reported back with the daily logs. Each test starts its
 * own server through startLoggedInPhone, and a second phone shares nothing with the first but that
 * server. So whatever the second phone shows must have travelled through the backend. The order of
 * syncs, logouts and faults is the point of each scenario, and moving one of these calls changes
 * what is tested.
 */
import { addLocalUnidentifiedEvents, processChangeRequest } from 'app/actions/changeRequests'
import { markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import { ChangeRequests } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { SyncResources } from 'app/models/syncResources'
import type { UploadedLogEvent } from 'simulation/backend/tables'
import { dutyStatus } from 'simulation/testing/changeRequests'
import { corruptResponse, refuse } from 'simulation/testing/faults'
import { getNotes, work } from 'simulation/testing/notes'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { getSentLogs, leave } from 'simulation/testing/twoPhones'
import { expect, test } from 'vitest'

const { DOWNLOAD_CHANGE_REQUESTS, UPLOAD_DAILY_LOGS } = SyncResources

test('requests from the office reach the driver, and the answers reach the office', async () => {
  const { dispatch, driver, getState, lines, office, server } = await startLoggedInPhone()
  const { date, startTime } = getState().dailyLogs.all.at(-2)!
  const ask = (type: string, payload: unknown) =>
    office.requestChange({ ...driver, date, type, payload, comment: 'Please' })
  // Three ordinary requests with different fates: the driver accepts this one, the backend later
  // marks `withdrawn` as INVALID, and it loses `forgotten` altogether.
  const field = await ask('EDIT_HEADER_FIELD', { field: 'trailer_info', value: '53-221' })
  const withdrawn = await ask('EDIT_HEADER_FIELD', { field: 'shipping_info', value: 'BOL 2' })
  const forgotten = await ask('EDIT_HEADER_FIELD', { field: 'driver.first_name', value: 'Ann' })
  // Without eld_events this request can't be read. Taking it up must fail with a log line and
  // leave the requests around it unharmed.
  const broken = await ask('ASSIGN_ELD_EVENTS', { vehicle: null })
  // The phone has no opener for this type, so it must pass over the request silently.
  await ask('EDIT_HEADER_FIELDS', { fields: [] })
  // If these values got into the log, all of it could become unreadable.
  for (const [minutes, change] of [{ event_code: 9 }, { annotation: {} }].entries()) {
    const event_time = startTime.add({ minutes })
    // `change` comes last and overwrites one field of an otherwise usable event. The two requests
    // thus differ from a good one in a single value: event_code 9 at the start of the day, and an
    // object as annotation one minute later.
    const event = { event_type: 1, event_code: 2, event_time, ...change }
    await ask('EDIT_ELD_EVENT', { eld_event: event })
  }

  const synchronize = () => dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS, UPLOAD_DAILY_LOGS]))
  const getStatuses = () =>
    Object.fromEntries(
      getState().changeRequests.all.map(({ remoteId, status }) => [remoteId, status]),
    )
  const find = (id: string) =>
    getState().changeRequests.all.find(({ remoteId }) => remoteId === id)!
  await synchronize()
  // The comparison covers the whole list, so it also proves that the broken request, the unknown
  // type and the two unusable edits were not stored.
  expect(getStatuses()).toEqual({
    [field.id]: 'LOCALLY_OPENED',
    [withdrawn.id]: 'LOCALLY_OPENED',
    [forgotten.id]: 'LOCALLY_OPENED',
  })
  expect(lines.some(line => line.includes(`failed to take up change request=${broken.id}`))).toBe(
    true,
  )

  const { changeRequests } = server.db
  // The request stays in the backend's database with another status, so the phone can still ask
  // about it and learn that it is inactive. After the deletion below, there is nothing left to ask
  // about, and the phone keeps its request open.
  changeRequests.save({ ...changeRequests.get(withdrawn.id)!, status: 'INVALID' })
  changeRequests.delete(forgotten.id)
  const request = find(field.id)
  // The phone's own field name is trailerInfo, while the office's payload calls it trailer_info.
  const fields = [{ field: 'trailerInfo', value: '53-221', status: LogIssueStatus.Accepted }]
  await dispatch(processChangeRequest({ request, status: 'ACCEPTED', fields }))
  // The second run is there to catch a repeated answer: exactly one closing event may have reached
  // the backend in the end.
  await synchronize()
  await synchronize()
  expect(getState().dailyLogs.byDate[date].trailerInfo).toBe('53-221')
  expect(getStatuses()).toEqual({
    [field.id]: 'ACCEPTED',
    [withdrawn.id]: 'INVALID',
    [forgotten.id]: 'LOCALLY_OPENED',
  })
  const { responseComment } = find(withdrawn.id)
  expect(responseComment).toBe('Auto-rejection: Change request is inactive on server.')
  expect(changeRequests.get(field.id)).toMatchObject({ status: 'ACCEPTED' })
  const events = await server.db.readAppended(`dailyLogEvents-${getState().user!.remoteId}`)
  const answers = (events as UploadedLogEvent[]).filter(
    event => event.type === 'CLOSE_CHANGE_REQUEST' && event.change_request_id === field.id,
  )
  expect(answers).toHaveLength(1)
  // The requests that can't be handled must not make the sync as a whole count as failed.
  expect(getState().sync.lastSyncError).toBeNull()
})

test('driving found by one phone and answered on another is no longer asked about on the first', async () => {
  const phone = await startLoggedInPhone()
  const { date, startTime } = phone.getState().dailyLogs.all.at(-2)!
  // A request of another kind is open all the time.
  const payload = { field: 'trailer_info', value: '53-221' }
  await phone.office.requestChange({ ...phone.driver, date, type: 'EDIT_HEADER_FIELD', payload })
  await phone.dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS]))
  const { AssignEldEventsVehicle, AssignLocalEldEvents } = ChangeRequests
  // Two separate proposals of 40 minutes each, starting 20 and 22 hours into the day, so that one
  // can be answered while the other stays open.
  const proposals = [20, 22].map(hours => {
    const begin = startTime.add({ hours })
    const eldEvents = [dutyStatus(3, begin), dutyStatus(4, begin.add({ minutes: 40 }))]
    const vehicle = new AssignEldEventsVehicle({ vehicleVin: 'VIN', initialTotalVehicleMiles: 7 })
    const payload = new AssignLocalEldEvents.Payload({ vehicle, eldEvents })
    return new AssignLocalEldEvents({ payload })
  })
  await phone.dispatch(addLocalUnidentifiedEvents(proposals))
  // Reduces the open proposals to plain values that must be equal on both phones.
  const getOpen = ({ getState }: Pick<typeof phone, 'getState'>) =>
    getState()
      .changeRequests.all.filter(request => request instanceof AssignLocalEldEvents)
      .filter(request => !request.isClosed)
      .map(({ payload, startTime, endTime, affectedDates }) => {
        const { eldEventSeqNos, vehicle } = payload
        return { eldEventSeqNos, vin: vehicle?.vehicleVin, startTime, endTime, affectedDates }
      })
  const found = getOpen(phone)
  // Without this check, the comparisons below would also pass if both lists were empty.
  expect(found).toHaveLength(2)
  await phone.dispatch(markUserAsLoggedOut())

  const next = await startPhoneOf(phone.server)
  await logIn(next)
  expect(getOpen(next)).toEqual(found)
  // This finds the first proposal, which is why the first phone must be left with found.slice(1).
  const request = next
    .getState()
    .changeRequests.all.find(request => request instanceof AssignLocalEldEvents)!
  await next.dispatch(processChangeRequest({ request, status: 'REJECTED' }))
  await next.dispatch(markUserAsLoggedOut())

  await logIn(phone)
  await phone.dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS]))
  expect(getOpen(phone)).toEqual(found.slice(1))
})

test("the office's question about driving appears once, even if it is unreadable at first", async () => {
  const { dispatch, driver, getState, office, server } = await startLoggedInPhone()
  const { date, startTime } = getState().dailyLogs.all.at(-2)!
  const begin = startTime.add({ hours: 20 })
  const events = [dutyStatus(3, begin), dutyStatus(4, begin.add({ minutes: 40 }))]
  const payload = {
    vehicle: { vehicle_vin: 'VIN' },
    eld_events: events.map(event => Model.serialize(event)),
  }
  await office.requestChange({ ...driver, date, type: 'ASSIGN_UNIDENTIFIED_ELD_EVENTS', payload })
  await dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS]))
  await dispatch(markUserAsLoggedOut())

  const next = await startPhoneOf(server)
  // With eld_events set to null, the login of the second phone can't open the question. It must
  // neither lose it nor put the same driving to the driver in another form.
  const stopFault = corruptResponse(server, 'pending_daily_log_change_requests', ({ viewer }) => {
    viewer.pending_daily_log_change_requests.nodes[0].payload.eld_events = null
  })
  await logIn(next)
  stopFault()
  await next.dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS]))
  const asked = next.getState().changeRequests.all.map(({ type }) => type)
  // A second entry would mean that the driver is asked twice about the same driving.
  expect(asked).toEqual(['ASSIGN_UNIDENTIFIED_ELD_EVENTS'])
})

test('a correction by the office stays in the log if the driver accepts it while logs are awaited', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office, server } = phone
  await work(phone, 'note 0')
  await dispatch(forceSync())
  const { activeEldEvents, date } = getState().dailyLogs.today!
  // The office names the event by its sequence number, so the edit can only be applied once the
  // log with that event is there.
  const { sequenceNo: sequence_no } = activeEldEvents.find(event => event.annotation === 'note 0')!
  const eld_event = { sequence_no, event_type: 1, event_code: 2, annotation: 'note 1' }
  await office.requestChange({ ...driver, date, type: 'EDIT_ELD_EVENT', payload: { eld_event } })
  // The phone has opened the request, but the backend doesn't know that yet.
  const stopFaults = ['update_daily_logs', 'daily_logs('].map(field =>
    refuse(server, field, 'InternalError'),
  )
  await dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS]))
  await leave(phone)
  await logIn(phone)
  // Makes sure that the faults had their effect: the driver accepts the edit while the phone still
  // waits for all logs.
  expect(getState().dailyLogs.awaitedDays).toBe('all')
  const [request] = getState().changeRequests.all
  await dispatch(processChangeRequest({ request, status: 'ACCEPTED' }))
  for (const stopFault of stopFaults.reverse()) stopFault()
  await dispatch(forceSync())
  // If the awaited logs simply replaced the local ones, 'note 0' would be back. If both versions
  // counted, there would be two notes.
  expect(getNotes(getSentLogs(server))).toEqual(['note 1'])
})
