/*
 * Checks split breaks from end to end: short scripts of duty changes become logs, and the tests
 * read the dials and the violations from them at chosen times. `look` builds everything anew for
 * each time, so no check depends on an earlier one. The expected numbers assume 11 hours of
 * driving, 14 hours of shift time and a full break of 10 hours.
 */
import { toInstant } from 'app/core/time/instant'
import { ViolationTypes } from 'app/models/log/violationConstants'
import { findViolations } from 'app/models/log/violations'
import { User } from 'app/models/ModelRegistry'
import {
  chicago,
  cutLogs,
  federalDriver,
  localTime,
  makeLogs,
  readChanges,
} from 'simulation/testing/hosLogs'
import { expect, test } from 'vitest'
import { HOS, HOSSnapshot } from '.'

// For each time: the hours left for driving and in the shift, and then any driving over a limit.
test.each([
  [
    'a rest that ends the shift is also the second half of a split break',
    ['2024-03-05 06:00 driving, 08:00 sleeper, 15:00 driving, 21:00 off'],
    {
      '05 23:30': [3, 3.5, 'pending 20:00-21:00'],
      '06 00:00': [5, 8],
      '06 07:00': [11, 14],
    },
  ],
  [
    'a rest in the sleeper berth that ends the shift is also the long half of a split break',
    ['2024-03-05 06:00 driving, 09:00 off, 12:00 driving, 15:00 on, 20:30 driving, 22:30 sleeper'],
    {
      '06 05:00': [3, -6, 'pending 20:30-22:30'],
      '06 05:30': [6, 3.5],
      '06 08:30': [11, 14],
    },
  ],
  [
    'more driving never shortens a violation',
    [
      '2024-03-05 06:00 on, 07:00 driving, 11:00 off, 15:00 on, 21:00 driving',
      '2024-03-06 01:00 off',
    ],
    {
      '06 00:00': [4, 0, 'pending 21:00-'],
      '06 00:30': [3.5, -4.5, '21:00-'],
      '06 01:30': [3, -5.5, '21:00-01:00'],
      '06 11:00': [11, 14, '21:00-01:00'],
    },
  ],
  [
    'work on duty never clears a pending violation',
    [
      '2024-03-05 06:00 driving, 10:00 sleeper, 14:00 on, 20:30 driving, 21:30 on',
      '2024-03-06 00:30 off',
    ],
    {
      '06 00:30': [6, -0.5, 'pending 20:30-21:30'],
      '06 10:00': [6, -10, 'pending 20:30-21:30'],
      '06 10:30': [11, 14, '20:30-21:30'],
    },
  ],
  [
    'a long rest is paired with the later rest that leaves no violation',
    [
      '2024-03-05 06:00 driving, 10:00 sleeper, 18:00 on, 18:15 off, 20:15 driving, 23:15 off',
      '2024-03-06 05:15 driving, 12:00 off',
    ],
    { '06 12:00': [1.25, 4], '06 22:00': [11, 14] },
  ],
  [
    'a long rest is paired with the earlier rest that leaves no violation',
    [
      '2024-03-05 06:00 on, 07:00 driving, 11:00 off, 15:00 driving, 18:00 off, 21:00 driving, 23:30 sleeper',
      '2024-03-06 06:30 on',
    ],
    { '06 06:30': [5.5, 5.5] },
  ],
  [
    'the longer of two stretches in the sleeper berth becomes the long half',
    [
      '2024-03-05 06:00 driving, 08:00 off, 10:00 driving, 12:00 on, 20:00 driving, 21:00 sleeper',
      '2024-03-06 04:00 off, 05:00 sleeper',
    ],
    { '06 13:00': [11, 14] },
  ],
  [
    'a shift that is too long, but without driving over the limit, leaves the next violation pending',
    [
      '2024-03-05 06:00 driving, 08:00 sleeper, 15:00 driving, 23:00 sleeper',
      '2024-03-06 04:00 on, 06:30 off, 13:30 driving',
    ],
    { '06 14:30': [2, 2.5, 'pending 13:30-'] },
  ],
])('%s', (_, days, expected) => {
  // In the first case, at 23:30 the driver has driven 2 + 6 = 8 hours, which leaves 3. The shift
  // has lasted 17.5 hours, less 7 in the sleeper berth, which leaves 3.5. Driving after 20:00, 14
  // hours after the start, is still a pending violation. At 00:00 the rest reaches 3 hours and
  // completes the split break. The shift then starts at 15:00, with 6 hours of driving and 9 - 3 =
  // 6 hours of shift time, which leaves 5 and 8.
  const found = Object.keys(expected).map(time => {
    const { hos, drivingOver } = look(days, `2024-03-${time}`)
    const timesLeft = [hos.shiftDrivingTimeRemaining!, hos.shiftTimeRemaining!]
    // Violations follow the two numbers, so an expected row with only two entries also asserts
    // that there is no driving over a limit.
    return [time, [...timesLeft.map(seconds => seconds / 3600), ...drivingOver]]
  })
  expect(Object.fromEntries(found)).toEqual(expected)
})

// The first split break, 8 + 2 hours, moves the start of the shift to 16:00. At 09:00 that is 17
// hours, less the 2 hours from 20:00. The 2 hours from 00:00 only come off if a second rest of 10
// - 2 = 8 hours follows. This leaves 14 - 13 = 1 hour.
test('the dials count on a second split break after the first one', () => {
  const days = [
    '2024-03-05 06:00 driving, 08:00 sleeper, 16:00 driving, 20:00 off, 22:00 driving',
    '2024-03-06 00:00 off, 02:00 driving, 03:00 on, 08:00 driving',
  ]
  expect(look(days, '2024-03-06 09:00').hos.remainingTimesAndStatuses()).toMatchObject({
    shiftTimeRemaining: 3600,
    dutyShiftAlertType: 'dutyShiftPendingShortOFFSBDeduction',
    secondSplitSleeperBreakLength: 8 * 3600,
  })
})

/** Returns what the dials and the record show at a time. The given days follow two days off. */
function look(days: readonly string[], time: string) {
  const now = localTime(time)
  // The rest from March 2 until the first given change is longer than a full break, so the hour on
  // duty before it can't use up any time of the tested shift.
  const changes = readChanges('2024-03-02 08:00 on, 09:00 off', ...days)
  const logs = cutLogs(makeLogs(changes, now.epochMilliseconds), now.epochMilliseconds)
  const { findings } = findViolations(logs, chicago, new User(federalDriver), now)
  // The keys also act as the filter below, so findings of other types, such as a missed break,
  // don't appear.
  const marks: Record<string, string> = {
    [ViolationTypes.HOSViolation]: '',
    [ViolationTypes.HOSPendingViolation]: 'pending ',
  }
  return {
    hos: HOS.fromSnapshot(HOSSnapshot.fromDailyLog(logs[logs.length - 1], now), now),
    drivingOver: findings
      .filter(({ type }) => type in marks)
      .map(({ type, start, end }) => `${marks[type]}${showTime(start)}-${showTime(end)}`),
  }
}

/**
 * A violation that still continues has no finite end, so nothing follows the dash, as in "21:00-".
 * The seconds are cut off.
 */
const showTime = (time: number) =>
  Number.isFinite(time)
    ? `${toInstant(time).toZonedDateTimeISO('America/Chicago').toPlainTime()}`.slice(0, 5)
    : ''
