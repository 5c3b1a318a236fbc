/*
 * Checks the hours, violations, rules and serialized fields for short schedules whose results can
 * be worked out by hand. Schedules are written as local times in Chicago. `computeHos` takes them
 * through the logs and a snapshot to the dials, while `calculateShifts` takes them through the
 * populated rules to the shifts in the record. The expected numbers depend on each schedule to the
 * minute, so changing a shared one such as `plainDays` affects several tests.
 */
import {
  chicago,
  cutLogs,
  federalDriver,
  localTime,
  makeLogs,
  readChanges,
} from 'simulation/testing/hosLogs'
import { expect, test } from 'vitest'
import { HOS, HOSRuleSet, HOSSnapshot } from '.'

/**
 * The second day has 13 hours 40 minutes of driving, and its only pause of 20 minutes is too short
 * for a break.
 */
const plainDays = readChanges(
  '2024-01-16 06:00 on, 07:00 driving, 11:00 off, 12:00 driving, 17:00 on, 18:00 off',
  '2024-01-17 06:00 on, 06:30 driving, 15:00 on, 15:20 driving, 20:30 off',
)
/**
 * The rests of 3 hours (12:00 to 15:00) and 7 hours (19:00 to 02:00) together make a split break.
 */
const splitDays = readChanges(
  '2024-02-06 06:00 on, 07:00 driving, 12:00 off, 15:00 driving, 19:00 sleeper',
  '2024-02-07 02:00 driving, 09:30 off',
)

// The times left are in the order of `getTimesLeft`: driving, shift, cycle, break. At 18:30, the
// driver has driven 8:30 + 3:10 = 11:40 hours of 11, which leaves -2400 seconds. The second case
// reads the same snapshot two hours later, so each value is 7200 lower. In the fourth case, 10
// hours have passed since 06:00, but the rest of 3 hours is deducted, so 14 - 7 = 7 hours are
// left.
test.each([
  [plainDays, '2024-01-17 18:30', '2024-01-17 18:30', [-2400, 5400, 167400, -13200]],
  [plainDays, '2024-01-17 18:30', '2024-01-17 20:30', [-9600, -1800, 160200, -20400]],
  [plainDays, '2024-01-17 22:00', '2024-01-17 22:00', [-9600, -7200, 160200, 28800]],
  [splitDays, '2024-02-06 16:00', '2024-02-06 16:00', [18000, 25200, 226800, 25200]],
  [splitDays, '2024-02-07 04:00', '2024-02-07 04:00', [18000, 28800, 208800, 21600]],
])('the times left are correct in case %#', (changes, taken, at, expected) => {
  expect(getTimesLeft(computeHos(changes, taken, at))).toEqual(expected)
})

/**
 * Five days of 13 hours use 65 hours of the cycle.
 */
const fiveLongDays = ['04', '05', '06', '07', '08'].map(day => `2024-03-${day} 06:00 on, 19:00 off`)

// Here the expected values are hours. In the first case, the weekend looks like 34 hours on the
// clock but lasts 33, so the cycle goes on: 70 - 65 - 2 = 3 hours are left. In the second, the
// shift runs from 18:00 to 01:00 including the 2 hours off duty, so 14 - 7 = 7 are left.
test.each([
  [
    'a weekend that a clock change shortens to 33 hours does not restart the cycle',
    [...fiveLongDays, '2024-03-10 05:00 on'],
    '2024-03-10 07:00',
    {},
    [11, 12, 3, 8],
  ],
  [
    'the 2 hours of a split break count as shift time before the revision of the rules',
    ['2019-06-04 06:00 on, 07:00 driving, 10:00 sleeper, 18:00 driving, 23:00 off'],
    '2019-06-05 01:00',
    {},
    [6, 7, 61, 8],
  ],
  [
    'two rests in the sleeper berth add up to a full break of 8 hours in Texas',
    ['2024-06-04 06:00 driving, 10:00 sleeper, 13:00 driving, 18:00 sleeper, 23:00 driving'],
    '2024-06-05 00:00',
    { hosRulesMode: 'INTRA_US_TX', dutyCycleType: 'TX_70/7' },
    [6, 9, 60, null],
  ],
  [
    'a driver in California may drive for 12 hours within 16',
    ['2024-06-04 06:00 driving'],
    '2024-06-04 07:00',
    { hosRulesMode: 'INTRA_US_CA', dutyCycleType: 'CA_80/8' },
    [11, 15, 79, 7],
  ],
  [
    'a driver in Alaska may drive for 15 hours within 20, without a break',
    ['2024-06-04 06:00 driving'],
    '2024-06-04 07:00',
    { hosRulesMode: 'INTRA_US_AK', dutyCycleType: 'AK_70/7' },
    [14, 19, 69, null],
  ],
])('%s', (_, days, at, driver, hours) => {
  const times = getTimesLeft(computeHos(readChanges(...days), at, at, driver))
  // Keeps null, which stands for a missing limit, instead of turning it into 0.
  expect(times.map(time => time && time / 3600)).toEqual(hours)
})

test('each limit caps the others, and a cycle starts with the first work', () => {
  // The time to the break is the lowest of all, -13200, but the capped driving time leaves the
  // break out and stays at -2400. The 8 days that end on January 17 begin on January 10, although
  // the first work was on January 16.
  expect(computeHos(plainDays, '2024-01-17 18:30')).toMatchObject({
    timeToBreakRemaining: -13200,
    cappedDrivingTimeRemaining: -2400,
    minCycleStartDate: '2024-01-10',
    cycleRestartDate: '2024-01-16',
  })
  // Only 4 of the 70 hours are left.
  const sixthDay = readChanges(...fiveLongDays, '2024-03-09 06:00 driving')
  // The driving limit alone would leave 10 hours. The cycle has used 65 + 1 of 70.
  expect(computeHos(sixthDay, '2024-03-09 07:00').cappedDrivingTimeRemaining).toBe(4 * 3600)
})

// On the plain day, 8:30 hours of driving by 15:00 and 2:30 more from 15:20 reach 11 hours at
// 17:50. The break is due 8 hours after 06:30 and ends the violation 30 minutes after 20:30. With
// the split break, driving counts from 15:00, so 4 + 7 hours are reached at 09:00. In the third
// case, the rest at 21:00 comes after the 14 hours ended at 20:00, so it can't undo that
// violation.
test.each([
  ['a plain day', plainDays, ['driving 17:50', 'shift 20:00', 'break 14:30-21:00']],
  ['a split break of 3 and 7 hours', splitDays, ['driving 09:00']],
  [
    'a rest that started after the time of the shift was up',
    readChanges(
      '2024-03-05 06:00 on, 10:00 driving, 15:00 on, 17:00 driving, 21:00 off',
      '2024-03-06 00:00 on, 00:30 sleeper, 08:00 on',
    ),
    ['shift 20:00'],
  ],
  [
    'a break partly on duty',
    readChanges('2024-03-05 06:00 driving, 13:00 off, 13:15 on, 13:30 driving, 15:00 off'),
    [],
  ],
  [
    'a rest with a status that was replaced immediately',
    readChanges(
      '2024-03-05 06:00 driving, 12:00 off, 17:00 on, 17:00 off, 22:00 driving',
      '2024-03-06 04:00 off',
    ),
    [],
  ],
])('the record has the right violations for %s', (_, changes, expected) => {
  // Leaves two hours in the last status, long enough for a final rest to complete a 30-minute
  // break.
  const now = changes[changes.length - 1][0] + 2 * 3_600_000
  const violations = calculateShifts(changes, now).flatMap(shift => [
    show('driving', shift.drivingTimeViolationAt),
    show('shift', shift.shiftTimeViolationAt),
    show('break', shift.breakViolationAt, shift.breakViolationEndsAt),
  ])
  expect(violations.filter(Boolean)).toEqual(expected)
})

test('the shift after a split break starts between the two rests', () => {
  // The two shifts overlap: the work between the rests, from 15:00 to 19:00, counts in both.
  const shifts = calculateShifts(splitDays, localTime('2024-02-07 10:00').epochMilliseconds)
  expect(shifts).toMatchObject([
    { startTime: localTime('2024-02-06 06:00'), endTime: localTime('2024-02-06 19:00') },
    { startTime: localTime('2024-02-06 15:00'), endTime: null },
  ])
})

// The rests before the long one last 3 and 2 hours. Each pair needs 8 hours in total, so the long
// rest from 22:00 completes the first pair after 5 hours, at 03:00, and the second after 6, at
// 04:00. Each new shift starts where the earlier rest of its pair ended.
test('a long rest makes a split break with each rest before it, starting with the longest', () => {
  const changes = readChanges(
    '2024-06-04 06:00 driving, 08:00 sleeper, 11:00 driving, 13:00 sleeper, 15:00 driving',
    '2024-06-04 17:00 on, 22:00 sleeper',
    '2024-06-05 05:00 on',
  )
  const now = localTime('2024-06-05 06:00').epochMilliseconds
  expect(calculateShifts(changes, now, { vehicleType: 'passenger' })).toMatchObject([
    { endTime: localTime('2024-06-05 03:00') },
    { startTime: localTime('2024-06-04 11:00'), endTime: localTime('2024-06-05 04:00') },
    { startTime: localTime('2024-06-04 15:00'), endTime: null },
  ])
})

test('the alert for a shift shows which rest would still complete a split break', () => {
  const changes = readChanges(
    '2024-03-05 06:00 on, 12:00 driving, 15:00 off, 18:00 driving, 21:00 on',
  )
  // By 20:30, 14:30 hours have passed since 06:00. Deducting the 3 hours off duty leaves 9000
  // seconds, and without split breaks the shift is 1800 seconds over.
  const hos = computeHos(changes, '2024-03-05 20:30')
  expect(hos).toMatchObject({ shiftHasViolations: false, shiftHasPendingViolation: true })
  expect(hos.remainingTimesAndStatuses()).toMatchObject({
    shiftTimeRemaining: 9000,
    dutyShiftStatus: 'normal',
    dutyShiftAlertType: 'dutyShiftPendingShortOFFSBDeduction',
    secondSplitSleeperBreakLength: 7 * 3600,
  })
  expect(hos.remainingTimesAndStatuses({ splitBerthEnabled: false })).toMatchObject({
    shiftTimeRemaining: -1800,
    dutyShiftStatus: 'violation',
    dutyShiftAlertType: 'dutyShift',
  })
})

test('an exempt driver has no limits', () => {
  const hos = computeHos(plainDays, '2024-01-17 18:30', undefined, { exemptFromHosRules: true })
  expect(hos).toMatchObject({
    shiftDrivingTimeRemaining: null,
    timeToBreakRemaining: null,
    timeToBreakWarningLevel: 'normal',
  })
})

test('the rules depend on the driver and the time', () => {
  const get = (driver: object, time: string) =>
    HOSRuleSet.get({ ...federalDriver, ...driver }, Temporal.Instant.from(time))
  const before = { revision: null, sleeperBerthProvision: 'us_sb_8', shiftBreakMinSBTime: 28800 }
  // One second before the revision starts, the old rules still hold. At its exact start, the new
  // ones do.
  expect(get({}, '2020-09-29T03:59:59Z')).toMatchObject(before)
  const revised = { revision: '2020-09-29_FMCSA', sleeperBerthProvision: 'us_sb_7x2' }
  // A driver without a rules mode gets the federal rules.
  expect(get({ hosRulesMode: null }, '2020-09-29T04:00:00Z')).toMatchObject(revised)

  const exemptions = { exUs30MinuteBreak: true, exUs24HourCycleReset: true }
  expect(get(exemptions, '2024-01-01T00:00Z')).toMatchObject({
    isRestBreakRequired: false,
    weekendLength: 86400,
  })
  const passenger = { ...exemptions, vehicleType: 'passenger' }
  // The exemption only shortens a restart that the rules already have. It must not add one where
  // the length is null.
  expect(get(passenger, '2024-01-01T00:00Z').weekendLength).toBeNull()
  // Texas has its own duty cycle types, so the federal 70/8 finds no row.
  expect(() => get({ hosRulesMode: 'INTRA_US_TX' }, '2024-01-01T00:00Z')).toThrow(
    new TypeError('HOSRuleSet not defined for INTRA_US_TX property 70/8'),
  )
})

test('a snapshot is serialized with the field names that the backend knows', () => {
  const time = localTime('2024-02-07 04:00')
  const log = makeLogs(splitDays, time.epochMilliseconds).at(-1)!
  const data = HOSSnapshot.fromDailyLog(log, time).toBackend()
  // The break ended at 02:00 in Chicago, which is 08:00 UTC. The first day has 6 + 4 = 10 hours of
  // work, the second 2 hours so far.
  expect(data).toMatchObject({
    version: 2,
    ex_us_30_minute_break: false,
    last_30_minute_break_ended_at: '2024-02-07T08:00:00.000Z',
    cycle_on_duty_time_by_date: { '2024-02-06': 36000, '2024-02-07': 7200 },
    consecutive_sb_time: 0,
    last_long_sb_block: { duration: 25200, driving_time_after: 7200 },
    non_current_offsb2_blocks: [{ duration: 25200 }],
    prev_split_sb_shift_time_deduction: 25200,
  })
  // Checks only that these keys exist, as their names are set by hand in the model.
  expect(Object.keys(data)).toEqual(
    expect.arrayContaining(['last_non_current_offsb2_block', 'sb2_blocks', 'split_sb_is_ongoing']),
  )
})

type Changes = ReturnType<typeof readChanges>

const getTimesLeft = (hos: HOS) => [
  hos.shiftDrivingTimeRemaining,
  hos.shiftTimeRemaining,
  hos.cycleOnDutyTimeRemaining,
  hos.timeAfter30MinuteBreakRemaining,
]

/**
 * Takes the snapshot at `taken` from the newest log and reads it at `at`. Changes after `taken`
 * don't reach the dials, so `at` should fall within the same status.
 */
function computeHos(changes: Changes, taken: string, at = taken, driver = {}) {
  const time = localTime(taken)
  const logs = makeLogs(changes, time.epochMilliseconds, driver)
  const log = cutLogs(logs, time.epochMilliseconds).at(-1)!
  return HOS.fromSnapshot(HOSSnapshot.fromDailyLog(log, time), localTime(at))
}

/**
 * The driver only selects the rules here. The logs are made without it.
 */
function calculateShifts(changes: Changes, time: number, driver = {}) {
  const now = Temporal.Instant.fromEpochMilliseconds(time)
  const rules = HOSRuleSet.get({ ...federalDriver, ...driver }, now)
  return rules.populateData(makeLogs(changes, time), chicago).calculateShifts(now)
}

/**
 * Returns a text such as `break 14:30-21:00`, only the start if there is no end, or nothing for a
 * limit that wasn't broken. Callers have to filter out the empty results.
 */
function show(limit: string, start: Temporal.Instant | null, end?: Temporal.Instant | null) {
  const [from, to] = [start, end].map(time =>
    time?.toZonedDateTimeISO('America/Chicago').toPlainTime().toString().slice(0, 5),
  )
  return from && `${limit} ${to ? `${from}-${to}` : from}`
}
