/*
 * Tests the dummy data against a simulated phone and backend: the five days of logs, the
 * inspection reports and a manager's change requests. Each test sets up a phone or log book of its
 * own, loads data by dispatching actions, and then checks the state, the database or what the
 * backend received. Where logs are loaded, the clock is set first, since their dates follow from
 * it.
 */
import { processChangeRequest } from 'app/actions/changeRequests'
import { END_CONNECT } from 'app/actions/device/types'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { forceSync, needsSync } from 'app/actions/sync'
import { setVehicle } from 'app/actions/vehicle'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { Device, DVIR, Vehicle } from 'app/models/ModelRegistry'
import { findModels } from 'app/services/localStorage/queries'
import { saveModel } from 'app/services/localStorage/records'
import { openLogBook } from 'simulation/testing/logBook'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadDummyDVIRs, loadDummyLogHistory, requestEventEdit, requestHeaderEdit } from '.'

beforeEach(() => {
  // Replaces the clock alone. setTimeout and setInterval stay real, so code that waits for them
  // can still finish.
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

test('five days replace the logs, and later changes reach the backend', async () => {
  vi.setSystemTime('2024-03-08T10:00:00-06:00')
  const { backend, dispatch, getState, lines } = await startPhoneWithDriver()
  await dispatch(loadDummyLogHistory())
  expect(lines.filter(line => line.startsWith('ERROR'))).toEqual([])
  const dates = ['2024-03-04', '2024-03-05', '2024-03-06', '2024-03-07', '2024-03-08']
  expect(getState().dailyLogs.all.map(log => log.date)).toEqual(dates)
  // Events that the script has for later today are left out.
  const lastEvent = getState().dailyLogs.today!.activeEldEvents.at(-1)!
  expect(lastEvent.eventDateTime).toEqual(Temporal.Instant.from('2024-03-08T07:30:00-06:00'))

  const requests = getState().changeRequests.all
  // One request for each group of unidentified records in the scripts: one on day 1, two on day 2
  // and four on day 3.
  expect(requests).toHaveLength(7)
  // Records from 23:00 to 01:00 touch two logs, so accepting this request concerns both days.
  const overnight = requests.find(request => request.affectedDates!.length > 1)!
  await dispatch(processChangeRequest({ request: overnight, status: ChangeRequestStatus.ACCEPTED }))
  await dispatch(setCurrentDutyStatus(4, true))
  await dispatch(forceSync())
  const { logs } = await backend.getDailyLogs(getState().user!.accessToken!, 16, 0)
  // The backend's last log must carry the phone's highest sequence number, which shows that the
  // latest change was uploaded too.
  expect(logs.at(-1)).toMatchObject({
    date: dates[4],
    source_sequence_no: getState().dailyLogs.maxSequenceNo,
    current_duty_status: 4,
  })
})

test("the days start at the carrier's time, and a connected vehicle stays in the log", async () => {
  // One hour before the carrier's day starts at 06:00, so the current log is still that of March 7
  // and the first of the five is March 3.
  vi.setSystemTime('2024-03-08T05:00:00-06:00')
  const { db, dispatch, getLogs, getState } = await openLogBook({ startTime: '06:00:00' })
  const vehicle = await db.dispatch(saveModel(new Vehicle({ vin: 'VIN' })))
  dispatch(setVehicle(vehicle))
  // Vehicle and connection are both needed: loading adds the current vehicle to the new logs if it
  // has an ID and a device is connected.
  dispatch({ type: END_CONNECT, success: true, dev: new Device({ productName: 'A' }) })
  await dispatch(loadDummyLogHistory())
  expect(getLogs().at(-1)!.date).toBe('2024-03-07')
  expect(getLogs()[0].activeEldEvents[0].eventDateTime).toEqual(
    Temporal.Instant.from('2024-03-03T06:00:00-06:00'),
  )
  await dispatch(setCurrentDutyStatus(4, true))
  expect(getState().dailyLogs.today!.currentVehicle!.vehicleVin).toBe('VIN')
})

test('inspection reports are only loaded once, and refer to vehicles that the phone knows', async () => {
  const { db, dispatch, getState } = await startPhoneWithDriver()
  const carrierId = getState().carrier!.id
  // Same VIN as the canned vehicle:2 but another remote ID, so the three reports on that vehicle
  // must come out with '7'.
  const known = new Vehicle({ vin: '4V4NC9EH1JN180355', remoteId: '7', carrierId })
  await db.dispatch(saveModel(known))
  await dispatch(loadDummyDVIRs())
  // The second call must leave five reports, not ten.
  await dispatch(loadDummyDVIRs())
  const reports = await db.dispatch(findModels(DVIR))
  expect(reports.map(report => report.vehicle.remoteId)).toEqual([
    '7',
    '7',
    'vehicle:3',
    'vehicle:3',
    '7',
  ])
  // dvir:1, dvir:4 and dvir:5 are signed with the phone user's name, which gives 6, 1 and 6
  // defects.
  const own = reports.filter(report => report.reportingUserRemoteId === getState().user!.remoteId)
  expect(own.map(report => report.defects.length)).toEqual([6, 1, 6])
  dispatch(needsSync())
  await dispatch(forceSync())
})

const date = '2024-03-07'

// Rows hold the request and the part of its payload that must match, or undefined where no request
// may appear. Index '0' is the day's first duty status event, and '9' lies past the last.
// Lower-case 'on' isn't a known code, so it falls back to off duty, event code 1.
test.each([
  [
    'a change of an event',
    requestEventEdit(date, '0', 'SB', 'a'),
    { eldEvent: { eventCode: 2, locationDescription: 'Salina, KS' } },
  ],
  ['a deletion', requestEventEdit(date, '0', '', 'a'), { editType: 'DELETE_EVENT' }],
  [
    'a new event',
    requestEventEdit(date, '', 'on', 'a'),
    { editType: 'CREATE_EVENT', eldEvent: { eventCode: 1 } },
  ],
  ['nothing if the event is missing', requestEventEdit(date, '9', 'ON', 'a'), undefined],
  [
    'a co-driver',
    requestHeaderEdit(date, 'coDriver', 'Bo Day b@x', 'a'),
    { fields: [{ value: { remoteId: 'CD:Bo:Day:001' } }] },
  ],
])('a manager requests %s', async (_, request, payload) => {
  vi.setSystemTime('2024-03-08T10:00:00-06:00')
  const { dispatch, getState } = await openLogBook()
  await dispatch(loadDummyLogHistory())
  await dispatch(request)
  // The remote ID 'a' sets this request apart from those that the dummy days bring along.
  const made = getState().changeRequests.all.find(({ remoteId }) => remoteId === 'a')
  if (payload) expect(made!.payload).toMatchObject(payload)
  else expect(made).toBeUndefined()
})
