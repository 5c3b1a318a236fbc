/*
 * Tests `updateHOS` on a real store, with logs made from one list of duty changes. `setLogsOf`
 * puts the logs up to a time into the store, and `update` calculates the hours at a time of its
 * own. The two times are separate, so a test can let time pass without new logs, or let the clocks
 * of log and phone disagree.
 */
import { configureCategories, type LogRecord } from 'app/core/logging'
import { Carrier } from 'app/models/ModelRegistry'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { cutLogs, localTime, makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { expect, onTestFinished, test } from 'vitest'
import { setLogs } from '../dailyLog'
import { SET_CARRIER } from '../profile/types'
import { updateHOS } from '.'

/**
 * The second shift starts at 06:00 after 12 hours off. Its only pause from driving lasts 20
 * minutes, too short for the 30-minute break.
 */
const changes = readChanges(
  '2024-01-16 06:00 on, 07:00 driving, 11:00 off, 12:00 driving, 17:00 on, 18:00 off',
  '2024-01-17 06:00 on, 06:30 driving, 15:00 on, 15:20 driving, 20:30 off',
)
const carrier = new Carrier({ timezone: 'America/Chicago' })

test('the hours and violations follow the logs and the time', async () => {
  const { getState, setLogsOf, update } = openStore()
  setLogsOf('2024-01-17 18:30')
  await update('2024-01-17 18:30')
  // By 18:30 the driver has driven 8:30 and 3:10 hours, 11:40 in all, which is over the limit of
  // 11. The shift of 14 hours ends at 20:00, so the next change is its warning an hour earlier, at
  // 19:00.
  expect(getState().violations).toMatchObject({
    drivingBreakStatus: 'violation',
    drivingLimitStatus: 'violation',
    dutyShiftStatus: 'normal',
    drivingBreakViolation: true,
    drivingLimitViolation: true,
    dutyShiftViolation: false,
    expectedHosStatusChangeAt: localTime('2024-01-17 19:00'),
  })

  const { hosSnapshot } = getState().violations
  await update('2024-01-17 20:10')
  // No log has changed, so the snapshot from 18:30 stays, and the hours are carried forward from
  // it. At 20:10 the shift is 10 minutes over.
  expect(getState().violations).toMatchObject({ hosSnapshot, dutyShiftViolation: true })

  // The other violations only apply while driving.
  setLogsOf('2024-01-17 22:00')
  await update('2024-01-17 22:00')
  expect(getState().violations).toMatchObject({
    drivingBreakViolation: false,
    drivingLimitViolation: true,
    dutyShiftViolation: false,
  })
})

// In the first case, the event at 20:30 is later than the phone's time of 20:20 and sets the
// snapshot's time. In the second, the log ends at midnight, which cuts off the hour after it.
test.each([
  ['covers the last event if the clock is behind', '2024-01-17 20:20', '2024-01-17 20:30'],
  ['ends with the newest log', '2024-01-18 01:00', '2024-01-18 00:00'],
])('a snapshot %s', async (_, now, expected) => {
  const { getState, setLogsOf, update } = openStore()
  setLogsOf('2024-01-17 23:00')
  await update(now)
  expect(getState().violations.hosSnapshot?.updatedAt).toEqual(localTime(expected))
})

test('logs that were replaced by the backend count, whatever their numbers', async () => {
  const { getState, setLogsOf, update } = openStore()
  setLogsOf('2024-01-17 18:30')
  await update('2024-01-17 18:30')
  setLogsOf('2024-01-17 14:00')
  await update('2024-01-17 18:30')
  // The new logs stop at 14:00 while driving, without the pause at 15:00. Driving from 06:30 to
  // 18:30 makes 12 hours, one more than the limit. The old logs would give -2400.
  expect(getState().violations.hos?.shiftDrivingTimeRemaining).toBe(-3600)
})

test.each([
  { now: '2024-01-17 18:30', begun: '2024-01-20 08:00', count: 3 },
  // The phone's clock is a little ahead of the log.
  { now: '2024-01-17 23:53', begun: '2024-01-18 00:05', count: 1 },
])('the log of $begun, from another clock, leaves the hours at $now unchanged', async test => {
  const { dispatch, getState, setLogsOf, update } = openStore()
  setLogsOf(test.now)
  await update(test.now)
  const { hos } = getState().violations
  const { all } = getState().dailyLogs
  setLogsOf(test.begun)
  // Only the logs of later days are added. The earlier ones stay the same objects, so a difference
  // in the hours could only come from the added logs.
  const later = getState().dailyLogs.all.slice(all.length)
  expect(later).toHaveLength(test.count)
  dispatch(setLogs([...all, ...later]))
  await update(test.now)
  expect(getState().violations.hos).toEqual(hos)
})

test('recording continues under unknown rules, which are reported once', async () => {
  const errors: string[] = []
  const handle = ({ message }: LogRecord) => errors.push(message)
  configureCategories({ root: { level: 'ERROR', handlers: [{ handle }] } })
  // The logging setup is shared by the whole process, so it is put back even if an expectation
  // fails.
  onTestFinished(() => configureCategories({}))

  const { getState, setLogsOf, update } = openStore()
  setLogsOf('2024-01-17 18:30')
  // This first update raises the driving limit violation, so the test can show that the reset
  // clears it.
  await update('2024-01-17 18:30')
  setLogsOf('2024-01-17 22:00', { dutyCycleType: '90/9' })
  await update('2024-01-17 22:00')
  // The second failure has the same message, which `updateHOS` remembers outside the store, and is
  // logged as DEBUG. The handler only takes errors and doesn't see it.
  await update('2024-01-17 22:01')
  expect(getState().violations).toMatchObject({ hos: null, drivingLimitViolation: false })
  expect(errors).toEqual([
    expect.stringContaining('HOSRuleSet not defined for FMCSA property 90/9'),
  ])
})

function openStore() {
  const { dispatch, getState } = createAppStore({} as Services)
  // Without a carrier, `updateHOS` returns before it calculates anything.
  dispatch({ type: SET_CARRIER, carrier })
  return {
    dispatch,
    getState,
    setLogsOf: (text: string, driver = {}) => {
      const time = localTime(text).epochMilliseconds
      const logs = cutLogs(makeLogs(changes, time, driver), time)
      dispatch(setLogs(logs.map(log => log.clone({ userId: 1 }))))
    },
    update: (text: string) => dispatch(updateHOS(localTime(text))),
  }
}
