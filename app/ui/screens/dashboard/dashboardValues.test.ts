/*
 * Checks how the dashboard turns hours of service into refresh delays, counters, dial angles and
 * alert texts, without drawing a screen. Most cases build their hours with createHOS, which starts
 * from a fixed time and a property driver on a 70-hour cycle, and override only the values they
 * need. Expected numbers follow from the limits of 8, 11, 14 and 70 hours.
 */
import { HOS } from 'app/models/hos'
import { DrivingStatus } from 'app/models/log/violationConstants'
import { getAlertText } from 'app/ui/log/DrivingAlert'
import { describe, expect, test } from 'vitest'
import { DialType, getAlerts, getBreakMark, getBreakNotice, getDials } from './dialValues'
import { getConsecutiveText, getCurrentOffDutyText } from './dutyCounters'
import { getRefreshDelay } from './HosRefresh'

const HOUR = 3600
const now = Temporal.Instant.from('2024-03-10T12:00:00Z')
const { Warning, Violation } = DrivingStatus

// A visible app refreshes after 15 s, or sooner if a change is due before that. An overdue change
// must not lead to a negative delay, and the background uses 120 s.
test.each([
  ['visible, with no change expected', true, undefined, 15_000],
  ['visible, with a change in 3 s', true, 3000, 3000],
  ['visible, with a change in an hour', true, 3_600_000, 15_000],
  ['visible, with an overdue change', true, -1, 15_000],
  ['in the background', false, 3_600_000, 120_000],
])('the hours are refreshed in time if the app is %s', (_, isShown, changeIn, delay) => {
  const time = now.epochMilliseconds
  // Leaves an undefined change undefined instead of turning it into NaN.
  expect(getRefreshDelay(isShown, changeIn && time + changeIn, time)).toBe(delay)
})

const createHOS = (values: Partial<HOS> = {}) =>
  new HOS({
    updatedAt: now,
    hosRulesMode: 'FMCSA',
    vehicleType: 'property',
    dutyCycleType: '70/8',
    dutyStatus: 1,
    useType: 0,
    dutyStatusChangedAt: now,
    ...values,
  })

test.each([
  [59, 59, '00:00:59', '00:00:59'],
  [3725, 3725, '1:02:05', '1:02:05'],
  [37_200, 1200, '10:20:00', '00:20:00'],
  [49 * HOUR - 1, 5, '48:59:59', '00:00:05'],
  [49 * HOUR, 49 * HOUR, '2 DAYS', ''],
  // The current status can't have lasted longer than the whole time off duty.
  [60, 90, '00:01:00', '00:01:00'],
  [-1, 60, '--:--:--', ''],
])('off duty for %d s, this status for %d s: %s, %s', (total, current, totalText, currentText) => {
  // The texts are read 10 s after the update, so the stored time is 10 s shorter: 37,190 s become
  // 37,200 s, or 10:20:00. A negative total is passed on unchanged, as it means that the time is
  // unknown.
  const hos = createHOS({
    consecutiveOffDutyTime: total < 0 ? total : total - 10,
  })
  const start = now.subtract({ seconds: current - 10 }).epochMilliseconds
  const later = now.add({ seconds: 10 }).epochMilliseconds
  expect(getConsecutiveText(hos, 'consecutiveOffDutyTime', later)).toBe(totalText)
  expect(getCurrentOffDutyText(hos, start, later)).toBe(currentText)
})

describe('dials', () => {
  // Rounds the angles to a tenth of a degree, so that they can be compared exactly.
  const read = (hos: HOS | null) =>
    getDials(hos).map(({ type, title, value }) => [type, title, Math.round(value * 10) / 10])

  test('the dials show the used part of each limit', () => {
    const hos = createHOS({ shiftTimeRemaining: 9.5 * HOUR, timeToBreakRemaining: 2 * HOUR })
    // Angles show the used share of a full circle. With 2 of 8 hours left, 6 / 8 * 360 = 270. With
    // 9.5 of 14 hours left, 4.5 / 14 * 360 = 115.7.
    expect(read(hos)).toEqual([
      [DialType.TimeToBreak, '8 Hour Driving Break', 270],
      [DialType.Driving, '11 Hour Driving Limit', 0],
      [DialType.DutyShift, '14 Hour On Duty Shift', 115.7],
      [DialType.DutyCycle, '70 Hour On Duty Cycle', 0],
    ])
  })

  test.each([
    ['exempt drivers', createHOS({ exemptFromHosRules: true })],
    ['drivers who need no break', createHOS({ exUs30MinuteBreak: true })],
    ['unknown hours', null],
  ])('the driving limit comes first for %s', (_, hos) => {
    expect(getDials(hos).map(({ type }) => type)).toEqual(['driving', 'dutyShift', 'dutyCycle'])
  })

  test('the break is marked where it falls due', () => {
    // Three of the 14 hours are used and the break is due in five, so it falls at hour 8: 8 / 14 *
    // 360 = 205.7. With only five hours left in the shift, the break would fall at its very end
    // and gets no mark.
    const hos = createHOS({
      shiftTimeRemaining: 11 * HOUR,
      timeAfter30MinuteBreakRemaining: 5 * HOUR,
    })
    const { breakTime, dutyShiftLength } = getBreakMark(hos)!
    expect((breakTime / dutyShiftLength) * 360).toBeCloseTo(205.7, 1)
    expect(getBreakMark(hos.clone({ shiftTimeRemaining: 5 * HOUR }))).toBeNull()
  })

  test('only limits that are near or exceeded cause an alert', () => {
    // The remaining time supplies the 45 minutes in the text, while the warning levels decide
    // between approaching and exceeded. Hours without such levels cause no alert, as the last
    // check shows.
    const hos = createHOS({
      timeAfter30MinuteBreakRemaining: 45 * 60,
      timeAfter30MinuteBreakWarningLevel: Warning,
      shiftDrivingTimeRemaining: -60,
      shiftDrivingTimeWarningLevel: Violation,
    })
    expect(getBreakNotice(hos)?.text).toBe('30 MIN BREAK APPROACHING')
    expect(getAlerts(hos).map(alert => getAlertText(alert).join(''))).toEqual([
      'You have 45 minutes of DRIVING time left before a break is required to DRIVE.',
      'You may have exceeded your driving time limit in the shift.',
    ])
    expect(getAlerts(createHOS())).toEqual([])
  })
})

// Covers the singular, and leaving out a part that is zero, unless both are.
test.each([
  [{ hours: 0, minutes: 0 }, 'less than 1 minute'],
  [{ hours: 1, minutes: 1 }, '1 hour and 1 minute'],
  [{ hours: 2, minutes: 0 }, '2 hours'],
  [{ hours: 0, minutes: 45 }, '45 minutes'],
])('an alert with %o left says "%s"', (time, text) => {
  const alert = { alertType: 'drivingLimit', drivingStatus: Warning, ...time } as const
  // The second part of the text is the time left.
  expect(getAlertText(alert)[1]).toBe(text)
})

// Both rests have to add up to 10 hours. After 3 hours less 20 s, 7:00:20 are missing, which is
// rounded up to 7 hours and 1 minute.
test.each([
  [3 * HOUR, '7 hours'],
  // If the time were rounded down, the rest would be too short.
  [3 * HOUR - 20, '7 hours and 1 minute'],
])('after a rest of %d s, a split break needs %s', (pendingRestLength, length) => {
  const hos = createHOS({
    splitBerthEnabled: true,
    shiftHasPendingViolation: true,
    pendingRestLength,
    shiftTimeRemaining: 2.5 * HOUR,
  })
  expect(getAlerts(hos).map(alert => getAlertText(alert).join(''))).toEqual([
    `You are using Split Sleeper, your next rest must be ${length} in SLEEPER to avoid violation. You will reach your SHIFT limit in 2 hours and 30 minutes.`,
  ])
})
