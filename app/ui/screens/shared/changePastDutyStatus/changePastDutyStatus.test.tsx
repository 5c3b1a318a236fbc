// @vitest-environment happy-dom
import { updateDailyLogs } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { push } from 'app/actions/ui/logHistoryNavigation'
import { instantAt } from 'app/core/time/days'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { ELDEvents } from 'app/models/ModelRegistry'
import { LogHistoryNavigator } from 'app/ui/screens/logHistory/Navigator'
import { act } from 'react'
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
import { afterEach, expect, test, vi } from 'vitest'

// Some tests replace Date. Restoring it here also covers a test that fails halfway.
afterEach(() => void vi.useRealTimers())

/** Opens yesterday's log of the demo driver, who drove until 12:40 and unloaded until 13:30. */
async function openYesterday() {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  // The last log is today's, so the one before it is yesterday's.
  const logDate = getState().dailyLogs.all.at(-2)!.date
  await drawScreen(phone, <LogHistoryNavigator />)
  await act(async () => dispatch(push('ReviewLog', { logDate, editable: true })))
  // Reads the state at each call, so the tests see the events as they are after an update.
  const getEvents = () => getState().dailyLogs.byDate[logDate].activeEldEvents
  /** Describes the events from noon on. */
  const show = () => {
    const { timezone } = getState().dailyLogs.byDate[logDate]
    // Keeps duty status changes, shown with a D, and changes of use type, shown with a U.
    return getEvents()
      .filter(({ eventType }) => eventType === 1 || eventType === 3)
      .map(({ eventDateTime, eventType, eventCode }) => {
        const time = eventDateTime.toZonedDateTimeISO(timezone).toPlainTime()
        // An off duty event at 13:30 becomes "13:30 D1". Seconds are cut off, so 15:00:01 reads
        // 15:00. The two-digit hours let the filter below compare the times as text.
        return `${time.toString({ smallestUnit: 'minute' })} ${eventType === 1 ? 'D' : 'U'}${eventCode}`
      })
      .filter(event => event >= '12:00')
      .join(', ')
  }
  // Writes an event to the log without going through the screen. Tests use it to prepare a log,
  // and to change one behind the driver's back.
  const record = (
    time: string,
    Event: typeof ELDEvents.DutyStatusChange | typeof ELDEvents.UseTypeChange,
    eventCode: number,
  ) => {
    const { timezone } = getState().dailyLogs.byDate[logDate]
    const eventDateTime = instantAt(logDate, time, timezone)
    const event = new Event({ eventCode, eventDateTime, eventRecordOrigin: 1, latitude: 44 })
    return act(() => dispatch(updateDailyLogs(updater => void updater.addEldEvent(logDate, event))))
  }
  return { dispatch, getEvents, record, show }
}

/**
 * The picker takes the hour, the minute and the half of the day as separate presses, and reports
 * nothing before CONFIRM.
 */
async function pickTime(hour: string, minute: string, half = 'PM') {
  await press('TIME')
  for (const name of [hour, minute, half, 'CONFIRM']) await press(name)
}

/**
 * Relies on findControls leaving out disabled controls, since UPDATE is drawn with a disabled flag
 * rather than removed.
 */
const canUpdate = () => findControls().some(control => getName(control) === 'UPDATE')

test('while UPDATE is disabled, the driver sees what is missing', async () => {
  await openYesterday()
  const chooseTime = 'First choose the time'
  const pressStatus = 'Press the duty status that starts at this time'
  // Checks the button and the hint together: either UPDATE is disabled and exactly the given hint
  // is shown, or it is enabled and neither hint is.
  const expectMissing = (step?: string) => {
    const text = document.body.textContent!
    const shown = [chooseTime, pressStatus].filter(step => text.includes(step))
    expect([canUpdate(), shown]).toEqual(step ? [false, [step]] : [true, []])
  }
  await press('INSERT DUTY STATUS')
  expectMissing(chooseTime)
  await pickTime('2', '00')
  expectMissing(pressStatus)
  await press('SLEEPER')
  expectMissing()
  // Deleting a new event takes its status away but keeps the time, so the next step is a status
  // and not a time.
  await press('DELETE THIS EVENT')
  expectMissing(pressStatus)
  await press('CANCEL')

  // An existing event can be saved as it is. Only after another time is picked does its status
  // have to be pressed again.
  await press('OFF DUTY, 10 hr')
  expectMissing()
  await pickTime('2', '00')
  expectMissing(pressStatus)
  await press('OFF DUTY')
  expectMissing()
})

test('the driver can insert a forgotten break, and moving an event over others needs confirmation', async () => {
  const { show } = await openYesterday()
  await press('INSERT DUTY STATUS')
  expect(canUpdate()).toBe(false)
  await pickTime('12', '50')
  expect(canUpdate()).toBe(false)
  await press('OFF DUTY')
  await press('UPDATE')
  await see('Location must be between 5 and 60 characters.')
  // The form has refused the missing location, so the log must still be as it was.
  expect(show()).toBe('12:40 D4, 13:30 D1')
  await type('LOCATION', 'MN Owatonna')
  await type('NOTES', 'Coffee')
  await press('UPDATE')
  await see('PAST LOG')
  await waitFor(() => show() === '12:40 D4, 12:50 D1, 13:30 D1')

  // This is the event at 13:30. Moving it to 12:45 passes over the break at 12:50 inserted above,
  // which is what calls for the confirmation.
  await press('OFF DUTY, 10 hr')
  await pickTime('12', '45')
  await press('SLEEPER')
  // Choosing another status must not skip the confirmation.
  await press('ON DUTY')
  await type('NOTES', 'Tarps')
  await press('UPDATE')
  // Answers the confirmation, not the screen: the event is back at 1:30 pm and the screen is still
  // open.
  await press('CANCEL')
  await see('1:30 pm')
  await pickTime('12', '45')
  await press('ON DUTY')
  await press('UPDATE')
  await press('PROCEED')
  await see('PAST LOG')
  // The break at 12:50 is gone and the event from 13:30 now starts at 12:45, on duty.
  await waitFor(() => show() === '12:40 D4, 12:45 D4')
})

test('the driver chooses which 1:30 is meant on the day the clocks go back', async () => {
  // Noon on November 2 makes November 1, when the clocks go back, the log of yesterday. Only Date
  // is replaced, so that the timers behind the waiting helpers keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-11-02T12:00-06:00') })
  const { getEvents } = await openYesterday()
  await press('INSERT DUTY STATUS')
  await pickTime('1', '30', 'AM')
  await see('The time you selected (1:30 am) is ambiguous due to clock moving backward')
  await press('11-01 1:30 am CDT')
  await see('TIME (DST)')
  // Picking the same time again has to ask again, so that the first choice can be corrected.
  await pickTime('1', '30', 'AM')
  await press('11-01 1:30 am CST')
  await waitFor(() => !document.body.textContent!.includes('TIME (DST)'))
  await press('SLEEPER')
  await type('LOCATION', 'MN Owatonna')
  await type('NOTES', 'Slept')
  await press('UPDATE')
  await see('PAST LOG')
  const berth = await waitFor(() =>
    getEvents().find(({ eventType, eventCode }) => eventType === 1 && eventCode === 2),
  )
  // 1:30 am CST is six hours behind UTC, hence 07:30. The CDT choice would have given 06:30.
  expect(berth.eventDateTime.toString()).toBe('2026-11-01T07:30:00Z')
})

test('deleting an event restores the events that its move had removed', async () => {
  const { show } = await openYesterday()
  // Opens the event at 13:30. Its move to 12:40 replaces the on duty event that starts then.
  await press('OFF DUTY')
  await pickTime('12', '40')
  await press('SLEEPER')
  await press('DELETE THIS EVENT')
  await press('UPDATE')
  await see('PAST LOG')
  // The on duty event at 12:40 is back, while the opened event is gone from both its old and its
  // new time.
  await waitFor(() => show() === '12:40 D4')
})

test('the driver sees that personal conveyance cannot be moved, and can choose its own time again', async () => {
  const { record } = await openYesterday()
  // The event starts 20 seconds past the minute, which the picker can't express. Choosing 3:00 PM
  // must still count as its own time, or the driver could never get back to it.
  await record('15:00:20', ELDEvents.UseTypeChange, 1)
  await record('15:00:21', ELDEvents.DutyStatusChange, 1)
  await press('OFF DUTY PERSONAL CONVEYANCE')
  await pickTime('4', '00')
  await see('You cannot change the time of a yard move or personal conveyance event.')
  expect(canUpdate()).toBe(false)
  await pickTime('3', '00')
  await waitFor(canUpdate)
})

test('personal conveyance can become a yard move once its vehicle is known', async () => {
  const { record, show } = await openYesterday()
  await record('15:00', ELDEvents.UseTypeChange, 1)
  await record('15:00:01', ELDEvents.DutyStatusChange, 1)
  await press('OFF DUTY PERSONAL CONVEYANCE')
  await see('CHANGE PAST')
  // The four regular statuses must not be offered for personal conveyance.
  expect(findControls('[role=radio]').map(getName)).toEqual([
    'OFF DUTY PERSONAL CONVEYANCE',
    'ON DUTY YARD MOVE',
  ])
  await press('ON DUTY YARD MOVE')
  await type('LOCATION', 'MN Owatonna')
  await type('NOTES', 'To dock 4')
  await press('UPDATE')
  // The texts were valid, so this comes from the vehicle check that precedes the save.
  await see('A vehicle is required')
  await press('DISMISS')
  await press('Vehicle: none')
  await type('SEARCH VEHICLES', 'PL-1')
  await press('Search')
  await press('Power Unit Number: PL-102')
  await press('CONFIRM')
  // The status and the texts are not entered again, so they have to survive the visit to the
  // vehicle search.
  await press('UPDATE')
  // The use type changes from 1 to 2, and the duty status recorded with it changes from off duty
  // to on duty.
  await waitFor(() => show() === '12:40 D4, 13:30 D1, 15:00 U2, 15:00 D4')
})

test('a log that changes during an edit has to be reviewed again', async () => {
  const { record, show } = await openYesterday()
  await press('OFF DUTY')
  await type('NOTES', 'Home')
  // Changes the log while the screen is open, so the message has to appear without UPDATE being
  // pressed.
  await record('23:00', ELDEvents.DutyStatusChange, 2)
  await see('The daily log you are editing has changed.')
  await press('BACK')
  await see('PAST LOG')
  expect(show()).toBe('12:40 D4, 13:30 D1, 23:00 D2')
})

test('a log that changes during the update has to be reviewed again', async () => {
  const { dispatch, record, show } = await openYesterday()
  await press('OFF DUTY')
  await type('LOCATION', 'MN Owatonna')
  await type('NOTES', 'Home')
  // The promise's executor runs at once and replaces this function, so goOn can release the update
  // as soon as the promise exists.
  let goOn = () => {}
  const pause = new Promise<void>(resolve => {
    goOn = resolve
  })
  // This update can't finish before goOn is called, and the recording started next has to wait
  // behind it. UPDATE is thus pressed while the screen still shows the old log. Awaiting either of
  // them here would block the test.
  const paused = dispatch(updateDailyLogs(() => pause))
  const recorded = record('23:00', ELDEvents.DutyStatusChange, 2)
  await press('UPDATE')
  goOn()
  await Promise.all([paused, recorded])
  await see('The daily log you are editing has changed.')
  await press('BACK')
  await see('PAST LOG')
  expect(show()).toBe('12:40 D4, 13:30 D1, 23:00 D2')
})

test('an entry made while the clock was ahead can be deleted, and the ELD ends the drive before it', async () => {
  // The test sets its own clock and edits today's log, so it doesn't use openYesterday.
  const noon = Date.parse('2026-03-04T12:00-06:00')
  vi.useFakeTimers({ toFake: ['Date'], now: noon })
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  const { date: logDate } = getState().dailyLogs.today!
  await dispatch(setCurrentDutyStatus(3, false))
  // Two hours ahead: the sleeper berth entry is made at 14:00, during the drive that began at
  // noon.
  vi.setSystemTime(noon + 7_200_000)
  await dispatch(setCurrentDutyStatus(2, true, null, 'Depot'))
  // The clock goes back to 12:01, which leaves that entry 1 hour and 59 minutes in the future.
  vi.setSystemTime(noon + 60_000)
  await drawScreen(phone, <LogHistoryNavigator />)
  await act(async () => dispatch(push('ReviewLog', { logDate, editable: true })))
  await press('SLEEPER BERTH')
  await press('DELETE THIS EVENT')
  await press('UPDATE')
  // With the entry deleted, the drive would be the latest event again. Status 4 shows that an on
  // duty event has ended it, and the origin checked below shows that it was recorded
  // automatically.
  await waitFor(() => getState().dailyLogs.today!.currentDutyStatus === 4)
  expect(getState().dailyLogs.today!.activeEldEvents.at(-1)).toMatchObject({
    eventRecordOrigin: EventRecordOrigin.Automatic,
  })
})
