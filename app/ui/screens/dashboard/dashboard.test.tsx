// @vitest-environment happy-dom
import { SET_APP_STATE } from 'app/actions/app/types'
import { maybeRotateDailyLog } from 'app/actions/dailyLog'
import { SET_LOGS } from 'app/actions/dailyLog/types'
import { END_CONNECT, SYNC_COMPLETE } from 'app/actions/device/types'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { describeLostChanges } from 'app/actions/profile'
import { SET_CARRIER } from 'app/actions/profile/types'
import { gotoDashboard } from 'app/actions/ui/dashboardNavigation'
import { finishOnboarding } from 'app/actions/ui/onboardingNavigation'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { SET_FOUND_VEHICLES, setSelectedVehicle } from 'app/actions/vehicleSearch'
import { UPDATE_HOS } from 'app/actions/violations'
import { changeFieldValue } from 'app/core/forms'
import { Carrier, DailyLog, Device, HOS, Vehicle } from 'app/models/ModelRegistry'
import { setAppState } from 'app/services/localStorage/appState'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { BusyController } from 'app/ui/components/BusyController'
import { act } from 'react'
import { holdClock } from 'simulation/testing/clock'
import { fillDisk } from 'simulation/testing/database'
import { makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { openLogBook } from 'simulation/testing/logBook'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import {
  drawHideable,
  drawScreen,
  findControls,
  findShown,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { afterEach, expect, test, vi } from 'vitest'
import { DashboardNavigator } from './Navigator'

// Also undoes setSystemTime, which changes the date even in a test without fake timers.
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Needs only getState, so tests can pass a bare store as well as a simulated phone.
 */
const draw = (store: Pick<Store, 'getState'>) =>
  drawScreen(
    store,
    <BusyController>
      <DashboardNavigator />
    </BusyController>,
  )

/**
 * Compares the whole name. The duty status button's name contains the recorded status, so tests
 * wait for it to see that an update went through.
 */
const waitForControl = (name: string) =>
  waitFor(() => findControls().some(control => getName(control) === name), name)

/**
 * Returns a list, so an empty one means that no choice is shown as selected.
 */
const getChecked = () => findShown('[aria-checked=true]').map(getName)

test('the counters tick without re-rendering anything else', async () => {
  vi.useFakeTimers()
  const store = createAppStore({} as Services)
  const now = Temporal.Now.instant()
  // The status began 20 minutes ago, and 37,200 s are 10 hours and 20 minutes, so the two counters
  // show different times.
  const hos = new HOS({
    updatedAt: now,
    hosRulesMode: 'FMCSA',
    vehicleType: 'property',
    dutyCycleType: '70/8',
    dutyStatus: 2,
    useType: 0,
    dutyStatusChangedAt: now.subtract({ minutes: 20 }),
    consecutiveOffDutyTime: 37_200,
  })
  store.dispatch({ ...store.getState().violations, type: UPDATE_HOS, hos })
  await draw(store)
  expect(document.body.textContent).toContain('SLEEPER BERTH - 00:20:00')
  expect(document.body.textContent).toContain('CONSECUTIVE OFF DUTY - 10:20:00')

  const changed = new Set<string | null>()
  const observer = new MutationObserver(records => {
    // Reads the text of the changed node. A change further up in the page would add the text of
    // that whole element, and the comparison below would fail.
    for (const { target } of records) changed.add(target.textContent)
  })
  observer.observe(document.body, {
    subtree: true,
    childList: true,
    attributes: true,
    characterData: true,
  })
  await act(() => vi.advanceTimersByTimeAsync(2000))
  // Both counters moved on by the 2 s that were advanced. Sorting makes the order independent of
  // which one changed first, as a space sorts before a digit.
  expect([...changed].sort()).toEqual([' - 00:20:02', '10:20:02'])
})

/**
 * Puts the store into the state of driving: a module is connected and synced, and its vehicle is
 * moving with the engine running.
 */
function drive({ dispatch }: Pick<Store, 'dispatch'>) {
  dispatch({ type: END_CONNECT, dev: new Device(), success: true })
  dispatch({ type: SYNC_COMPLETE })
  const vehicle = new Vehicle({ isInMotion: true, isEngineRunning: true })
  dispatch({ type: SET_VEHICLE, vehicle })
}

test('only the choice of a limit stays available while driving', async () => {
  const store = createAppStore({} as Services)
  drive(store)
  await draw(store)
  // Compares the complete list, so that any other control that stays available while driving fails
  // the test.
  expect(findControls().map(getName)).toEqual(['ON DUTY\nSHIFT', 'ON DUTY\nCYCLE'])
  await press('ON DUTY\nCYCLE')
  await see('On Duty Cycle')
  // Without a moving vehicle, the other controls have to come back.
  await act(async () => store.dispatch({ type: SET_VEHICLE, vehicle: null }))
  expect(findControls().length).toBeGreaterThan(2)
})

test('the driver changes the duty status', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  // Returns the last two events as pairs of type and code, the oldest first. It reads the store on
  // each call, so it sees events recorded since.
  const getLastEvents = () =>
    getState()
      .dailyLogs.today!.eldEvents.slice(-2)
      .map(({ eventType, eventCode }) => [eventType, eventCode])
  await dispatch(gotoDashboard())
  await draw(phone)

  await press('Duty status: OFF DUTY')
  expect(getChecked()).toEqual(['OFF DUTY'])
  // A status that the ELD records in the meantime replaces the driver's choice.
  await press('SLEEPER BERTH')
  // Status 3 is driving. The screen doesn't select it but on duty, which is what the driver is
  // expected to need after the stop.
  await act(() => dispatch(setCurrentDutyStatus(3, false)))
  expect(getChecked()).toEqual(['ON DUTY\nNOT DRIVING'])

  // If the driver chooses nothing else, the new status is on duty, at the ELD's location.
  const place = { latitude: 41.2, longitude: -95.9, locationDescription: '2mi N NE Omaha' }
  // The location goes into the field without being typed, and is then recorded together with its
  // coordinates.
  await act(async () => dispatch({ type: UPDATE_ELD_LOCATION, ...place }))
  expect(document.querySelector('input')!.value).toBe('2mi N NE Omaha')
  await press('UPDATE')
  await waitForControl('Duty status: ON DUTY NOT DRIVING')
  expect(getState().dailyLogs.today!.eldEvents.at(-1)).toMatchObject({ eventCode: 4, ...place })

  // A yard move requires notes.
  await press('Duty status')
  await press('ON DUTY YARD MOVE')
  await press('UPDATE')
  await expect
    .poll(() => document.body.textContent)
    .toContain('Annotation must be between 4 and 60 characters.')
  expect(getChecked()).toEqual([])
  // Nine characters, so the notes are within the required 4 to 60.
  await act(async () => dispatch(changeFieldValue('changeDutyStatusForm', 'notes', 'To dock 4')))
  await press('UPDATE')
  await waitForControl('Duty status: ON DUTY YARD MOVE')
  // A yard move takes two events: type 3 with code 2 indicates the yard move, and type 1 with code
  // 4 is the on-duty status that goes with it.
  expect(getLastEvents()).toEqual([
    [3, 2],
    [1, 4],
  ])
})

test('a chosen duty status outlasts parking and the end of a drive, but not the next drive', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch } = phone
  await dispatch(gotoDashboard())
  await draw(phone)
  const record = (dutyStatus: number) =>
    act(() => dispatch(setCurrentDutyStatus(dutyStatus, false)))
  // Creates a new vehicle on each call, so the store also changes if the truck was already moving.
  // The test relies on this when it calls move(true) twice.
  const move = (isInMotion: boolean) =>
    act(async () => dispatch({ type: SET_VEHICLE, vehicle: new Vehicle({ isInMotion }) }))
  await record(3)
  await press('Duty status')
  await press('SLEEPER BERTH')
  // Moving shortly after the choice, as when parking, keeps it.
  await move(true)
  expect(getChecked()).toEqual(['SLEEPER BERTH'])
  // Sets only the date 11 minutes ahead, while timers go on as usual. Movement at that time counts
  // as the next drive and discards the choice.
  vi.setSystemTime(Date.now() + 11 * 60_000)
  await move(true)
  expect(getChecked()).toEqual(['ON DUTY\nNOT DRIVING'])

  await press('OFF DUTY')
  await move(false)
  // Status 4, on duty, only ends the drive, so OFF DUTY stays selected. Status 2 below is a
  // different rest status and replaces the choice.
  await record(4)
  expect(getChecked()).toEqual(['OFF DUTY'])
  await record(2)
  expect(getChecked()).toEqual(['SLEEPER BERTH'])
})

/** Presses UPDATE for SLEEPER BERTH while the phone doesn't know its location. */
async function updateWithoutLocation() {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  await dispatch(gotoDashboard())
  await draw(phone)
  // Null stands for a location that the phone doesn't know.
  const setLocation = (locationDescription: string | null) =>
    act(async () => dispatch({ type: UPDATE_ELD_LOCATION, locationDescription }))
  await setLocation(null)
  await press('Duty status')
  await press('SLEEPER BERTH')
  await press('UPDATE')
  // Callers continue only when the update is waiting. Otherwise, a location that they set could
  // arrive before UPDATE has been handled.
  await see('FINDING YOUR LOCATION')
  return {
    setLocation,
    setAppState: (appState: string) => act(async () => dispatch({ type: SET_APP_STATE, appState })),
    // Reads the store again on each call, so callers can check the log before and after a step.
    getLast: () => getState().dailyLogs.today!.eldEvents.at(-1),
  }
}

test('UPDATE waits until the phone knows its location, unless the driver cancels', async () => {
  const { setLocation, setAppState, getLast } = await updateWithoutLocation()
  await press('CANCEL')
  await waitFor(() => !document.querySelector('[role=dialog]'))
  await setLocation('MO Kearney')
  // The location arrived after CANCEL, so it must not complete the cancelled update.
  expect(getLast()?.eventCode).not.toBe(2)

  // The location has to be missing from the store and from the field. With either of them, UPDATE
  // would have something to record and wouldn't wait.
  await setLocation(null)
  await type('CURRENT LOCATION', '')
  await press('UPDATE')
  await see('FINDING YOUR LOCATION')
  // An iPhone shows a notification.
  await setAppState('inactive')
  // Being inactive for a moment doesn't end the wait. Only the background does, as the next test
  // shows.
  expect(getLast()?.eventCode).not.toBe(2)
  await setLocation('MO Liberty')
  await waitForControl('Duty status: SLEEPER BERTH')
  expect(getLast()).toMatchObject({ eventCode: 2, locationDescription: 'MO Liberty' })
})

test('a driver who puts the phone away no longer has to wait for the location', async () => {
  const { setAppState, getLast } = await updateWithoutLocation()
  await setAppState('background')
  await waitForControl('Duty status: SLEEPER BERTH')
  // The status is recorded without a location, so that the change isn't lost while the phone is
  // put away.
  expect(getLast()).toMatchObject({ eventCode: 2, locationDescription: null })
})

test('a driver whose phone finds no location in time is asked to enter it', async () => {
  // Has to come before the update, which starts the timer. Only timeouts are faked, and they also
  // advance with real time, so that code waiting for a timeout elsewhere doesn't hang.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const { getLast } = await updateWithoutLocation()
  // Takes the wait past its limit without the test lasting that long.
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  await see('Please enter your location.')
  // Returns to the form, where a typed location lets the same choice be recorded without waiting
  // again.
  await press('BACK')
  await type('CURRENT LOCATION', 'Depot')
  await press('UPDATE')
  await waitForControl('Duty status: SLEEPER BERTH')
  expect(getLast()).toMatchObject({ eventCode: 2, locationDescription: 'Depot' })
})

test('without an ELD, the driver has to choose a truck and type in the location', async () => {
  const { dispatch, getLogs, store } = await openLogBook()
  await dispatch(maybeRotateDailyLog())
  await draw(store)
  await press('Duty status: OFF DUTY')
  await press('SLEEPER BERTH')
  await type('CURRENT LOCATION', 'Truck stop')
  await press('UPDATE')
  await see('A vehicle is required to change the duty status.')
  await press('DISMISS')
  const truck = new Vehicle({ cmvPowerUnitNumber: 'T1' })
  await act(async () => dispatch(setSelectedVehicle(truck)))
  // The status and the location aren't entered again: both have to survive the refusal above.
  await press('UPDATE')
  await waitForControl('Duty status: SLEEPER BERTH')
  const event = getLogs().at(-1)!.eldEvents.at(-1)
  expect(event).toMatchObject({ eventCode: 2, locationDescription: 'Truck stop' })
})

test('a duty status that differs from the log is marked as not recorded', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch } = phone
  const isMarked = () => document.body.textContent!.includes('Not recorded until you press UPDATE')
  await dispatch(gotoDashboard())
  await draw(phone)
  await press('Duty status: OFF DUTY')
  // Nothing has been chosen yet, so the selection equals the log. The mark depends on this
  // comparison and not on whether the driver has pressed something, as going back to OFF DUTY
  // shows.
  expect(isMarked()).toBe(false)
  await press('SLEEPER BERTH')
  expect(isMarked()).toBe(true)
  await press('OFF DUTY')
  expect(isMarked()).toBe(false)

  // The log still says driving after a stop, but the screen already selects on duty.
  await act(() => dispatch(setCurrentDutyStatus(3, false)))
  // The log has status 3 and the screen selects 4, so the mark appears without any choice by the
  // driver. Recording 4 makes both agree, and it disappears with the same selection.
  expect([getChecked(), isMarked()]).toEqual([['ON DUTY\nNOT DRIVING'], true])
  await act(() => dispatch(setCurrentDutyStatus(4, false)))
  expect([getChecked(), isMarked()]).toEqual([['ON DUTY\nNOT DRIVING'], false])
})

test("today's log shows driving beyond a limit, and the hours used on each day", async () => {
  // Time passes during the test, but not enough to reach the full minute.
  holdClock('2024-01-16T18:59:30-06:00')
  // Two hours on duty on the first day. On the second, one hour on duty and 11:59:30 of driving
  // until the held time, which is beyond the 11-hour limit. That is 12:59:30, shown as 13:00, and
  // 15:00 for both days, which leaves 55 of 70 hours.
  const changes = readChanges(
    '2024-01-15 06:00 on, 08:00 off',
    '2024-01-16 06:00 on, 07:00 driving',
  )
  const logs = makeLogs(changes, Date.now()).map(log => log.clone({ userId: 1 }))
  const store = createAppStore({} as Services)
  store.dispatch({ type: SET_LOGS, logs })
  store.dispatch({ type: SET_CARRIER, carrier: new Carrier() })
  await draw(store)
  await press('DAILY LOG')
  // Matches only the start of the label. The count is 0 until such a part is drawn, which keeps
  // waitFor waiting.
  await waitFor(() => findShown('[aria-label^="ON DUTY DRIVING, in violation"]').length)
  // The page's text has no spaces between neighbouring elements, so labels and values run together
  // here.
  await see('HOURS USED15:00 usedHOURS AVAILABLE55:00 left')
  await press('Show 8 Day HOS Recap')
  await see('TODAYJAN16TUESDAY13:00 used')
  await see('Cycle Restart2:00 used')
})

test.each([
  ['ELD malfunction', { currentActiveMalfunctions: ['L'] }],
  ['ELD data diagnostic event', { currentActiveDiagnostics: ['3'] }],
])('the dashboard indicates an %s', async (name, values) => {
  const store = createAppStore({} as Services)
  const now = Temporal.Now.instant()
  const day = { userId: 1, date: '2024-01-16', startTime: now, endTime: now }
  // The log has either a malfunction or a diagnostic event. As the list of images is compared as a
  // whole, showing the other indicator too would fail.
  store.dispatch({ type: SET_LOGS, logs: [new DailyLog({ ...day, ...values })] })
  await draw(store)
  expect(findShown('[role=img]').map(getName)).toEqual([name])
})

test('the issues after a login are listed only once', async () => {
  const phone = await startPhoneWithDriver()
  await phone.dispatch(finishOnboarding())
  const hide = await drawHideable(phone, <DashboardNavigator />)
  await see('You have uncertified logs to review.')
  await press('CONTINUE')
  const isGone = () => !document.querySelector('[role=dialog]')
  await waitFor(isGone)
  // The driver opens another screen from the menu, and returns.
  await hide(true)
  await hide(false)
  // The dialog was closed before the screen was hidden. Showing the screen again must not bring it
  // back.
  expect(isGone()).toBe(true)
})

test('a picked vehicle stays picked only while it is listed', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  const [first, second] = ['1', '2'].map(
    id => new Vehicle({ remoteId: id, vin: id, cmvPowerUnitNumber: `T${id}` }),
  )
  // Replaces the found vehicles, as the answer to a search would.
  const list = (...vehicleList: Vehicle[]) =>
    act(async () => dispatch({ type: SET_FOUND_VEHICLES, vehicleList }))
  await dispatch(gotoDashboard())
  await draw(phone)
  await press('Duty status')
  await press('Vehicle')
  // Opening the list starts a search. Its answer has to be in before the test sets its own
  // vehicles, or it could replace them later.
  await expect.poll(() => getState().wizard.vehicleSearch!.isRequestingVehicleSearch).toBe(false)

  await list(first)
  await press('Power Unit Number: T1')
  // The picked vehicle moves to the second place, so the choice must follow the vehicle and not
  // its position.
  await list(second, first)
  expect(getChecked()).toEqual([expect.stringContaining('T1')])
  // Once the picked vehicle is missing from a list, the choice is gone for good: listing it again
  // doesn't restore it.
  await list(second)
  await list(first)
  expect(getChecked()).toEqual([])

  await press('Power Unit Number: T1')
  await press('CONFIRM')
  expect(findControls().map(getName)).toContain('Vehicle: T1')
})

test('an entry made while the clock was ahead has to be entered again', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch } = phone
  await draw(phone)
  // An entry two hours ahead of the present clock is like one made before the clock was set back.
  const time = Temporal.Now.instant().add({ hours: 2 })
  await act(async () => dispatch(setCurrentDutyStatus(2, true, null, 'Depot', time)))
  // This is the step after which the entry is reported as lost, not the entry itself.
  await act(async () => dispatch(maybeRotateDailyLog()))
  await see('SLEEPER BERTH at ')
  await see("was entered while your phone's clock was wrong.")
  await press('DISMISS')
  await waitFor(() => !document.querySelector('[role=dialog]'))
  expect(await dispatch(describeLostChanges())).toBe('')
})

test.each([false, true])(
  'changes replaced by another phone are shown until they are read, with full storage: %s',
  async isFull => {
    const phone = await startPhoneWithDriver()
    const { id } = phone.getState().user!
    // Stores a lost change under the user's ID, as if another phone had replaced it.
    const lose = () => phone.db.dispatch(setAppState(`lostChanges:${id!}`, ['OFF DUTY at 9:30 PM']))
    await lose()
    // Comes after storing the change, so that only its removal is affected.
    if (isFull) await fillDisk(phone.db, 'appState', 'DELETE')
    await draw(phone)
    const isGone = () => !document.querySelector('[role=dialog]')
    await see('Please enter them again if they are missing from your log:\n\n• OFF DUTY at 9:30 PM')
    // Driving hides the dialog, but the change doesn't count as read: once the vehicle is gone, it
    // is shown again and can be dismissed.
    await act(async () => drive(phone))
    await waitFor(isGone)
    await act(async () => phone.dispatch({ type: SET_VEHICLE, vehicle: null }))
    await press('DISMISS')
    await waitFor(isGone)
    // The dialog closes either way. With full storage the change can't be removed, so it is still
    // there afterwards.
    expect((await phone.dispatch(describeLostChanges())) !== '').toBe(isFull)
    if (isFull) return

    // The driver enters the change again, and the other phone replaces it once more.
    await lose()
    // The text is the same as the one already dismissed, and has to be shown again nevertheless.
    await act(async () => phone.dispatch(setCurrentDutyStatus(2, true, null, 'Depot')))
    await see('OFF DUTY at 9:30 PM')
  },
)
