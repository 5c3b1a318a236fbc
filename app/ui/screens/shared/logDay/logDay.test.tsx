// @vitest-environment happy-dom
import { SET_LOGS } from 'app/actions/dailyLog/types'
import { END_CONNECT, SYNC_COMPLETE } from 'app/actions/device/types'
import { SET_CARRIER } from 'app/actions/profile/types'
import { push, reset } from 'app/actions/ui/dashboardNavigation'
import * as logHistory from 'app/actions/ui/logHistoryNavigation'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { updateHOS } from 'app/actions/violations'
import type { DailyLog } from 'app/models/ModelRegistry'
import { Carrier, Device, Vehicle } from 'app/models/ModelRegistry'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { DashboardNavigator } from 'app/ui/screens/dashboard/Navigator'
import { LogHistoryNavigator } from 'app/ui/screens/logHistory/Navigator'
import { act } from 'react'
import { holdClock } from 'simulation/testing/clock'
import { localTime, makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { drawScreen, findControls, findShown, getName, press, see } from 'simulation/testing/screen'
import { expect, onTestFinished, test, vi } from 'vitest'

/**
 * The tests rely on these changes having the sequence numbers 1 to 4. The last one has no end, so
 * the driving that starts at 10:00 lasts until the time for which the logs are made.
 */
const changes = readChanges('2024-01-16 06:00 on, 07:00 driving, 09:00 off, 10:00 driving')

/** Returns the logs up to a time on the day above or the next one. An ELD recorded all driving. */
const logsUntil = (time: string, edit = (log: DailyLog) => log) =>
  makeLogs(changes, localTime(time).epochMilliseconds).map(log => edit(log.clone({ userId: 1 })))

/**
 * Sets the logs before drawing, so that the screen has a day to show at once. The parameters
 * select the variant opened from the map, which has a different heading. The store gets no
 * services, so a test can only dispatch actions that work without them.
 */
async function openDailyLog(
  logs: readonly DailyLog[],
  params?: { tripWorkflowStyle: boolean; showRoutingButton: boolean },
) {
  const store = createAppStore({} as Services)
  store.dispatch({ type: SET_LOGS, logs })
  await drawScreen(store, <DashboardNavigator />)
  await act(async () => store.dispatch(push('DailyLog', params)))
  await see(params ? 'HOURS OF SERVICE' : 'DAILY LOG')
  return store
}

/**
 * The last route in the stack is the one that the driver sees.
 */
const getRoute = ({ getState }: Store) => getState().nav.dashboard.routes.at(-1)

test('recorded driving has its own editor, unless it is still going on', async () => {
  // Puts an unidentified event after the start of the current driving. The hook has to skip it
  // when it looks for the current status, which must remain number 4.
  const addUnidentified = (log: DailyLog) => {
    const eventDateTime = localTime('2024-01-16 10:30')
    const added = { sequenceNo: 5, eventDateTime, isUnidentified: true }
    return log.clone({ eldEvents: [...log.eldEvents, log.eldEvents.at(-1)!.clone(added)] })
  }
  const store = await openDailyLog(logsUntil('2024-01-16 11:00', addUnidentified))
  // Names of table rows contain a duration, which tells them apart from the other controls.
  const rows = findControls()
    .map(getName)
    .filter(name => name.includes(' hr '))
  // The pattern removes everything from the first comma to the last, so "OFF DUTY, 1 hr 0 min,
  // 9:00am" becomes "OFF DUTY 9:00am". The unidentified event gets no row of its own.
  expect(rows.map(name => name.replace(/,.*,/, ''))).toEqual([
    'ON DUTY DRIVING 10:00am',
    'OFF DUTY 9:00am',
    'ON DUTY DRIVING 7:00am',
    'ON DUTY NOT DRIVING 6:00am',
  ])
  // Numbers 4 and 2 are both recorded driving, but 4 is still going on and so opens the ordinary
  // editor. Inserting opens that editor too, without a sequence number.
  for (const [name, routeName, sequenceNo] of [
    [rows[0], 'ChangePastDutyStatus', 4],
    [rows[1], 'ChangePastDutyStatus', 3],
    [rows[2], 'EditEldDriving', 2],
    ['INSERT DUTY STATUS', 'ChangePastDutyStatus', null],
  ] as const) {
    await press(name)
    expect(getRoute(store)).toMatchObject({ routeName, params: { sequenceNo, forToday: true } })
    // Four changes plus the unidentified event make five: the editors get the events of the whole
    // day, not just the rows of the table.
    expect(store.getState().wizard.reviewLog!.dutyStatusEvents).toHaveLength(5)
    await act(async () => store.dispatch(push('DailyLog')))
  }
})

test('the current status keeps growing while the driver looks at the log', async () => {
  const start = localTime('2024-01-16 11:00').epochMilliseconds
  // Only the date is faked. Real timers keep running, so asynchronous rendering can still finish.
  vi.useFakeTimers({ toFake: ['Date'], now: start })
  onTestFinished(() => void vi.useRealTimers())
  const store = await openDailyLog(logsUntil('2024-01-16 11:00'))
  await act(async () => store.dispatch({ type: SET_CARRIER, carrier: new Carrier() }))
  vi.setSystemTime(start + 25 * 60_000)
  // Moves the time of the last calculation into another minute, which makes the screen render
  // again.
  await act(() => store.dispatch(updateHOS()))
  // The driving started at 10:00 and the clock now says 11:25.
  await press('ON DUTY DRIVING, 1 hr 25 min')
})

test('an alert changes its color once the limit is exceeded', async () => {
  holdClock('2024-01-16T17:30-06:00')
  const store = await openDailyLog(logsUntil('2024-01-16 17:30'))
  // Recalculates before reading the color, so the result belongs to the time on the clock at the
  // call.
  const getColor = async () => {
    await act(() => store.dispatch(updateHOS()))
    return getComputedStyle(findShown('[aria-live=polite]')[0]).borderTopColor
  }
  await act(async () => store.dispatch({ type: SET_CARRIER, carrier: new Carrier() }))
  const warningColor = await getColor()
  // Driving since 10:00 makes 7.5 hours at 17:30. With 30 minutes left, the limit falls at 18:00,
  // so 18:10 is past it.
  await see('You have 30 minutes of DRIVING time left before a break')
  vi.setSystemTime(Date.parse('2024-01-16T18:10-06:00'))
  expect(await getColor()).not.toBe(warningColor)
  await see('You may have exceeded the amount of time you can DRIVE without a break.')
})

test('an event inserted after midnight belongs to the new day', async () => {
  const store = await openDailyLog(logsUntil('2024-01-16 23:59'))
  const getLogDate = () => store.getState().wizard.reviewLog!.logDate
  expect(getLogDate()).toBe('2024-01-16')
  await press('INSERT DUTY STATUS')
  // Logs made until 00:01 cover two days. Index 1 is the new day, which joins the day already in
  // the store.
  const logs = [...store.getState().dailyLogs.all, logsUntil('2024-01-17 00:01')[1]]
  await act(async () => store.dispatch({ type: SET_LOGS, logs }))
  // An edit that started before midnight stays on its day.
  expect(getLogDate()).toBe('2024-01-16')
  // Shows the day again, and only then does the effect in useLogDay move the review state to the
  // new date.
  await act(async () => store.dispatch(push('DailyLog')))
  await press('INSERT DUTY STATUS')
  expect(getLogDate()).toBe('2024-01-17')
})

test('the issue about missing locations opens the first event without one', async () => {
  // Events 3 and 4 lose their location, which gives the count of 2 in the title. Number 3 comes
  // first and should be the one that opens.
  const forgetPlaces = (log: DailyLog) =>
    log.clone({
      eldEvents: log.eldEvents.map(event =>
        event.sequenceNo! < 3 ? event : event.clone({ latitude: 'M', longitude: 'M' }),
      ),
    })
  const store = await openDailyLog(logsUntil('2024-01-16 11:00', forgetPlaces))
  await press('2 duty status events need a location')
  expect(getRoute(store)).toMatchObject({ params: { sequenceNo: 3 } })
})

test("today's log opened from the map leads to the same screens as the standard dashboard", async () => {
  const params = { tripWorkflowStyle: true, showRoutingButton: true }
  const store = await openDailyLog(logsUntil('2024-01-16 11:00'), params)
  for (const [name, routeName] of [
    ['OFF DUTY', 'ChangeStatus'],
    ['TRIP CONFIGURATION: CHANGE', 'TripConfiguration'],
    ['TRUCK ROUTING PARAMETERS: CHANGE', 'RoutingParameters'],
  ] as const) {
    await press(name)
    expect(getRoute(store)).toMatchObject({ routeName })
    // Each press leaves the day, so it is opened again, with the same parameters, for the next
    // one.
    await act(async () => store.dispatch(push('DailyLog', params)))
  }
})

test('the log is read-only while driving', async () => {
  const store = await openDailyLog(logsUntil('2024-01-16 11:00'))
  await act(async () => {
    store.dispatch({ type: END_CONNECT, dev: new Device(), success: true })
    store.dispatch({ type: SYNC_COMPLETE })
    const vehicle = new Vehicle({ isInMotion: true, isEngineRunning: true })
    store.dispatch({ type: SET_VEHICLE, vehicle })
  })
  // The list is exact: an insert button, a row that can be pressed or even the zoom button would
  // fail the test.
  expect(findControls().map(getName)).toEqual(['BACK'])
})

test("the screen with today's log stays open when logging out removes the log", async () => {
  const store = await openDailyLog(logsUntil('2024-01-16 11:00'))
  // The screen is still mounted when its log disappears, so it has to render a day without a log
  // instead of throwing.
  await act(async () => store.dispatch({ type: SET_LOGS, logs: [] }))
  expect(findControls().map(getName)).toEqual(['BACK'])
  await act(async () => store.dispatch(reset()))
})

test('the screen with a past day stays open when there are no logs anymore', async () => {
  const store = createAppStore({} as Services)
  store.dispatch({ type: SET_LOGS, logs: logsUntil('2024-01-17 11:00') })
  await drawScreen(store, <LogHistoryNavigator />)
  const params = { logDate: '2024-01-16', editable: true }
  await act(async () => store.dispatch(logHistory.push('ReviewLog', params)))
  // Makes sure that the day was drawn first. Otherwise, the check for a lone back button could
  // pass without a log ever having been shown.
  await see('OFF DUTY')
  await act(async () => store.dispatch({ type: SET_LOGS, logs: [] }))
  expect(findControls().map(getName)).toEqual(['BACK'])
})
