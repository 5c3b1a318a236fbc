// @vitest-environment happy-dom
import { maybeCreateDailyLog, updateDailyLogs } from 'app/actions/dailyLog'
import { push } from 'app/actions/ui/dashboardNavigation'
import * as logHistory from 'app/actions/ui/logHistoryNavigation'
import { DailyLogEvents } from 'app/models/ModelRegistry'
import { DashboardNavigator } from 'app/ui/screens/dashboard/Navigator'
import { LogHistoryNavigator } from 'app/ui/screens/logHistory/Navigator'
import { act } from 'react'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { openLogBook } from 'simulation/testing/logBook'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import {
  drawScreen,
  findControls,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test } from 'vitest'

/**
 * Pairs each matching control's name with its value, so one expectation checks labels, contents
 * and order together, as in ['STATE', 'MO'].
 */
const getFields = (selector = 'input:not([type=checkbox])') =>
  findControls(selector).map(field => [getName(field), (field as HTMLInputElement).value])

// The mark depends on how the form differs from the recorded log, not on whether the driver
// touched it. Adding the co-driver sets it, recording clears it, removing him sets it again, and
// putting the same co-driver back clears it without another recording.
test('a co-driver who differs from the log is marked as not recorded', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  const isMarked = () => document.body.textContent!.includes('Not recorded until you press CONFIRM')
  // The last CONFIRM in here only accepts the picked co-driver. The mark is still shown after it,
  // because recording takes the later CONFIRM of the trip configuration itself.
  const add = async () => {
    await press('Add Co-Driver')
    await type('SEARCH CO-DRIVERS', 'marcus')
    await press('Search')
    await press('Marcus Oyelaran')
    await press('CONFIRM')
  }
  await drawScreen(phone, <DashboardNavigator />)
  await act(async () => dispatch(push('TripConfiguration')))
  expect(isMarked()).toBe(false)
  await add()
  expect(isMarked()).toBe(true)
  // No trailer number is entered in this test, so the bob-tailed switch is what lets the form be
  // confirmed.
  await press('Are you bob-tailed')
  await press('CONFIRM')
  // A single route left on the dashboard stack means that the screen has closed. Without this
  // wait, the next push could run while the save is still in progress.
  await waitFor(() => getState().nav.dashboard.routes.length === 1)

  await act(async () => dispatch(push('TripConfiguration')))
  expect(isMarked()).toBe(false)
  await press('Remove co-driver Marcus Oyelaran')
  await press('CONFIRM')
  expect(isMarked()).toBe(true)
  await add()
  expect(isMarked()).toBe(false)
})

test("today's header is recorded once, and a failure is shown", async () => {
  const phone = await startPhoneWithDriver()
  const { db, dispatch, getState } = phone
  await drawScreen(phone, <DashboardNavigator />)
  await act(async () => dispatch(push('TripConfiguration')))
  await press('Add Co-Driver')
  await type('SEARCH CO-DRIVERS', 'marcus')
  await press('Search')
  await press('Marcus Oyelaran')
  await press('CONFIRM')
  // Two additions and one removal leave one field more than at the start, which gives the two
  // numbered fields filled in below. They are still blank at the first CONFIRM, so validation
  // refuses it.
  for (const control of ['ADD A TRAILER', 'ADD A TRAILER', 'REMOVE TRAILER 1']) await press(control)
  await press('CONFIRM')
  await see('Trailer number must be between 1 and 10 characters with no spaces.')
  await type('TRAILER NUMBER 1', '53-201')
  await type('TRAILER NUMBER 2', '53-202')
  // Taken after the refused CONFIRM and before the failing write, as the baseline for both checks
  // below.
  const { today, maxSequenceNo } = getState().dailyLogs

  await fillDisk(db, 'dailyLogEvent')
  await press('CONFIRM')
  await press('BACK')
  // toBe compares identity, so a failed write must leave the very same log object in the store,
  // not just an equal one.
  expect(getState().dailyLogs.today).toBe(today)
  await makeRoom(db)
  await press('CONFIRM')
  await waitFor(() => getState().nav.dashboard.routes.length === 1)
  // Co-driver and trailers together raise the sequence number by exactly one, so the failed
  // attempt has used none. The two trailer numbers are stored as one text with a space between
  // them.
  expect(getState().dailyLogs).toMatchObject({
    maxSequenceNo: maxSequenceNo + 1,
    today: {
      coDriver: { firstName: 'Marcus', email: 'codriver@korvanta.example' },
      trailerInfo: '53-201 53-202',
      shippingInfo: 'BOL 40117',
    },
  })

  await act(async () => dispatch(push('TripConfiguration')))
  await press('Remove co-driver Marcus Oyelaran')
  await press('CONFIRM')
  await press('Use split sleeper berth?')
  await press('CONFIRM')
  await waitFor(() => getState().nav.dashboard.routes.length === 1)
  // The split berth switch has to reach both the user and the driver in today's log.
  expect(getState().user).toMatchObject({ splitBerthEnabled: true })
  expect(getState().dailyLogs.today).toMatchObject({
    driver: { splitBerthEnabled: true },
    coDriver: null,
  })
})

test("a locked field of a past day can't be changed, and the driver sees why", async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  // Takes the second to last log: of three logs a, b and c, slice(-2) gives b and c, and the
  // destructuring picks b.
  const [{ date }] = getState().dailyLogs.all.slice(-2)
  const { AddLock } = DailyLogEvents
  const payload = new AddLock.Payload({
    instanceId: 'l',
    headerFields: ['co_driver', 'trailer_info'],
  })
  await dispatch(updateDailyLogs(it => it.addDailyLogEvent(new AddLock({ date, payload }))))
  // Must be read after the lock is added, because the lock is an event of the log too.
  const { maxSequenceNo } = getState().dailyLogs
  await drawScreen(phone, <LogHistoryNavigator />)
  await act(async () => dispatch(logHistory.push('ReviewLog', { logDate: date, editable: true })))
  await press('Trip configuration: REVIEW')
  expect(getFields('input[readonly]').slice(0, 3)).toEqual([
    ['DRIVER NAME', 'Dana Whitlock'],
    ['DRIVER LICENSE NUMBER', 'W123456789'],
    ['STATE', 'MO'],
  ])

  // The two locks refuse at different moments: the co-driver's as soon as the button is pressed,
  // the trailer's only when the form is confirmed.
  await press('Add Co-Driver')
  await see('Header field "coDriver" of the daily log is locked and cannot be edited.')
  await press('DISMISS')
  await press('Are you bob-tailed')
  await press('CONFIRM')
  await see('Header field "trailerInfo" of the daily log is locked and cannot be edited.')
  await press('DISMISS')
  // Neither refusal may have recorded an event.
  expect(getState().dailyLogs.maxSequenceNo).toBe(maxSequenceNo)
  // With 53-118 entered, CONFIRM gets past the trailer lock, and the unlocked shipping number can
  // be saved.
  await press('ADD A TRAILER')
  await type('TRAILER NUMBER 1', '53-118')
  await type('SHIPPING DOCUMENT NUMBER', 'BOL 8')
  await press('CONFIRM')
  await waitFor(() => getState().nav.logHistory.routes.at(-1)!.routeName === 'ReviewLog')
  expect(getState().dailyLogs.byDate[date].shippingInfo).toBe('BOL 8')
})

test('a driver without an account needs neither a trailer nor a shipping document', async () => {
  const { dispatch, getState, store } = await openLogBook()
  await dispatch(maybeCreateDailyLog('2024-03-10'))
  await drawScreen(store, <DashboardNavigator />)
  await act(async () => dispatch(push('TripConfiguration')))
  // The driver's name and license, which are read-only for a driver with an account, must not be
  // among these fields.
  expect(getFields('input[readonly]').map(([name]) => name)).toEqual([
    'CMV POWER UNIT NUMBER',
    'CMV VIN',
  ])
  await press('Are you bob-tailed')
  await press('CONFIRM')
  await waitFor(() => getState().nav.dashboard.routes.length === 1)
  expect(getState().dailyLogs.today).toMatchObject({ trailerInfo: null, shippingInfo: '' })
})
