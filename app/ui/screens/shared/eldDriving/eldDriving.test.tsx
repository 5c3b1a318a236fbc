// @vitest-environment happy-dom
import { editHeaderFields, updateDailyLogs } from 'app/actions/dailyLog'
import { setUser } from 'app/actions/profile'
import { push } from 'app/actions/ui/logHistoryNavigation'
import { BackendError } from 'app/models/BackendError'
import { DailyLogCoDriver } from 'app/models/log/DailyLogParts'
import { convertLogDay } from 'app/models/log/dailyLogUtils'
import { LogHistoryNavigator } from 'app/ui/screens/logHistory/Navigator'
import { act } from 'react'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { localTime, makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import {
  drawScreen,
  findControls,
  findShown,
  getName,
  press,
  see,
  type,
} from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { findDrivingSpan } from './drivingSpan'

/** Opens yesterday's first drive, with Marcus as the co-driver. */
async function openDriving() {
  const phone = await startPhoneWithDriver()
  const { backend, dispatch, getState } = phone
  const { user, carrier, dailyLogs } = getState()
  // Taking the first of the last two logs gives yesterday's, as the final one is today's.
  const [{ date: logDate }] = dailyLogs.all.slice(-2)
  const [{ id, ...names }] = await backend.driverSearch(user!.accessToken!, 'Marcus', carrier!)
  const coDriver = new DailyLogCoDriver({
    remoteId: id,
    firstName: names.first_name,
    lastName: names.last_name,
    email: names.email,
  })
  // The co-driver must be in the log before the screen opens, since the offer button depends on
  // it.
  await dispatch(editHeaderFields(logDate, { coDriver }))
  await drawScreen(phone, <LogHistoryNavigator />)
  await act(async () => dispatch(push('ReviewLog', { logDate, editable: true })))
  await press('ON DUTY DRIVING, 4 hr 0 min')
  // Reads the recorded log afresh on each call, not the list being edited. That lets the tests
  // poll it, and shows whether a failed update left anything behind.
  const getEntries = () =>
    convertLogDay(logDate, getState().dailyLogs).dutyStatusEvents.map(
      ({ eventType, dutyStatus, notes }) => [eventType, dutyStatus, notes],
    )
  return { ...phone, getEntries }
}

/**
 * Controls without a name are dropped, so the result can be compared with a plain list of labels.
 */
const getEnabled = () => findControls().map(getName).filter(Boolean)

test('recorded driving can be reclassified as a yard move, with a reason', async () => {
  const { db, getEntries } = await openDriving()
  const before = getEntries()
  await press('ON DUTY YARD MOVE')
  await see('If you reclassify this event as Yard Move you will not be able')
  await press('UPDATE')
  await see('Annotation must be between 4 and 60 characters.')
  await type('NOTES', 'Moved trailers all morning')

  // Filling the disk makes the recording fail midway through the update. The unchanged entries
  // then show that no part of the reclassification was kept.
  await fillDisk(db, 'dailyLogEvent')
  await press('UPDATE')
  await see('disk is full')
  expect(getEntries()).toEqual(before)
  await makeRoom(db)
  // This closes the error. The second UPDATE works without retyping, which shows that the form
  // kept its values.
  await press('BACK')
  await press('UPDATE')
  // The gap skips the second entry, the drive itself, which the three new entries below replace.
  const [preTrip, , ...others] = before
  // The update finishes some time after the press, so the entries are polled. The drive becomes a
  // yard move enclosed by two use type changes, the second of which returns to on duty.
  await expect
    .poll(getEntries)
    .toEqual([
      preTrip,
      ['useTypeChange', 'yardMove', null],
      ['dutyStatusChange', 'yardMove', 'Moved trailers all morning'],
      ['useTypeChange', 'onDuty', null],
      ...others,
    ])
  await see('PAST LOG')
})

test("driving offered to the co-driver can't be changed or offered again until they answer", async () => {
  const { backend, getEntries } = await openDriving()
  const before = getEntries()
  await press('Apply to Co-Driver')
  await see('Marcus Oyelaran')
  const fields = findShown('input') as HTMLInputElement[]
  expect(fields.map(({ value }) => value)).toEqual(['4:55 am', '8:55 am'])
  // The working method is kept so that the retry below can succeed on the same screen.
  const { assignDrivingTimeToCoDriver } = backend
  backend.assignDrivingTimeToCoDriver = async () => {
    // The shape matters: `getReason` looks for `reason` in the first of `errors`, and only for an
    // `InvalidRequest`.
    throw new BackendError('InvalidRequest', { errors: [{ reason: 'InvalidCoDriver' }], xrid: '7' })
  }
  await press('APPLY')
  await see('Ask Marcus Oyelaran to add you as the co-driver on the affected date(s).')
  expect(document.body.textContent).not.toContain('XRID')
  backend.assignDrivingTimeToCoDriver = assignDrivingTimeToCoDriver
  await press('BACK')
  await press('APPLY')

  await press('ON DUTY DRIVING, 4 hr 0 min')
  await see('Marcus Oyelaran has not reviewed your request yet.')
  await see('4:55am')
  // The offer button and the use types are absent from this list, because the open offer disables
  // them.
  expect(getEnabled()).toEqual(['CANCEL', 'UPDATE'])
  await type('NOTES', 'Marcus drove')
  // UPDATE itself stays enabled. The refusal comes from the lock check in `apply`, before anything
  // is recorded.
  await press('UPDATE')
  await see('inside a time period currently being locked')
  expect(getEntries()).toEqual(before)
})

test('a driver without permission for special uses can only change the location and the notes', async () => {
  const { dispatch, getState, getEntries } = await openDriving()
  const before = getEntries()
  const rights = { allowPersonalConveyance: false, allowYardMove: false }
  // The rights are changed while the screen is open, so it has to respond to the new user without
  // being reopened.
  await act(async () => dispatch(setUser(getState().user!.clone(rights))))
  await see('You can only edit the location, notes, or apply the event to a co-driver.')
  await type('NOTES', 'Detour by Cameron')
  await press('UPDATE')
  // The drive is at index 1, after the pre-trip entry. Its type and status must survive, with no
  // use type changes added around it.
  await expect
    .poll(getEntries)
    .toEqual(
      before.map(([eventType, status, notes], index) => [
        eventType,
        status,
        index === 1 ? 'Detour by Cameron' : notes,
      ]),
    )
})

// Driving starts on January 16 at 21:00. Ending at 02:00 on the 18th it touches three days, and
// ending at 23:00 the same evening just one.
test.each([
  ['2024-01-18 02:00', 3],
  ['2024-01-16 23:00', 1],
])('driving lasts until the next duty status, at %s', (end, dayCount) => {
  const changes = readChanges('2024-01-16 21:00 driving', `${end} off`)
  const all = makeLogs(changes, localTime('2024-01-18 12:00').epochMilliseconds)
  // There is no log for the day in between.
  const logs = all.filter(log => log.date !== '2024-01-17')
  const byDate = Object.fromEntries(logs.map(log => [log.date, log]))
  // The cast lets the test pass only the three fields it has built.
  const dailyLogs = { all: logs, byDate, today: logs.at(-1)! } as never
  const [driving] = convertLogDay('2024-01-16', dailyLogs).dutyStatusEvents
  // This event follows the drive but is unidentified. If `findDrivingSpan` didn't skip it, the
  // later days would begin on duty instead of driving.
  const nobodys = {
    ...driving!,
    sequenceNo: 99,
    dutyStatus: 'onDuty' as const,
    isUnidentified: true,
  }
  const events = [driving!, nobodys].map((event, token) => ({
    ...event,
    token,
    editState: 'unedited' as const,
  }))
  // The real current time differs from both end times in the table, so the test would fail if the
  // span ended now instead of at the next duty status.
  const now = Temporal.Now.instant()
  const { sequenceNo } = events[0]
  const span = findDrivingSpan(dailyLogs, '2024-01-16', events, sequenceNo!, now)!
  expect(span.endTime).toEqual(localTime(end))
  // The first day keeps its own initial status, off duty, and the days after it start with the
  // drive still going on. January 17 is marked absent but still included. For the shorter drive,
  // the slice leaves only the first row.
  expect(span.days.map(day => [day.absent, day.initialDutyStatus])).toEqual(
    [
      [false, 'offDuty'],
      [true, 'driving'],
      [false, 'driving'],
    ].slice(0, dayCount),
  )
})

test("driving can't be reclassified after the co-driver has taken it on", async () => {
  const { dispatch, getState, getEntries } = await openDriving()
  await press('ON DUTY YARD MOVE')
  await type('NOTES', 'Moved trailers all morning')
  const log = getState().dailyLogs.all.at(-2)!
  const { sequenceNo } = log.activeEldEvents.find(event => event.eventCode === 3)!
  // Removes the recorded drive while the screen still holds an edit of it, as happens when the
  // co-driver accepts.
  await act(() =>
    dispatch(updateDailyLogs(updater => updater.deleteEldEvent(log.date, sequenceNo!))),
  )
  // Taken after the removal, so the comparison below shows that UPDATE neither brings the drive
  // back nor adds use type changes.
  const entries = getEntries()
  await press('UPDATE')
  await see('The daily log you are editing has changed.')
  expect(getEntries()).toEqual(entries)
  // One press closes the error and the screen together, through `onErrorClosed`.
  await press('BACK')
  await see('PAST LOG')
})
