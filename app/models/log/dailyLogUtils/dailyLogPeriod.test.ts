/*
 * Checks day lengths and start times as text, with fixed dates except where the current date
 * stands in for an unreadable one.
 */
import { expect, test } from 'vitest'
import { calculateDailyLogPeriod, convertStartTimeForDisplay } from '.'

test('a log day whose start is skipped by the clocks has 23 hours', () => {
  const { startTimeObj, endTimeObj, ...period } = calculateDailyLogPeriod(
    '2024-03-10',
    'US/Eastern',
    '02:00:00',
  )
  // At 02:00 the clocks jump to 03:00, so the day starts at 07:00Z, but the next 02:00 is already
  // 06:00Z.
  expect([`${startTimeObj.toInstant()}`, `${endTimeObj.toInstant()}`]).toEqual([
    '2024-03-10T07:00:00Z',
    '2024-03-11T06:00:00Z',
  ])
  expect(period).toEqual({
    dateStr: '2024-03-10',
    prevDayStr: '2024-03-09',
    nextDayStr: '2024-03-11',
    hours: 23,
  })
})

test('an invalid date is replaced with the current one', () => {
  expect(calculateDailyLogPeriod('', 'US/Eastern', '00:00:00').dateStr).toMatch(/^20/)
})

test.each([
  ['00:30:00', '12:30:00 AM'],
  ['12:00:00', '12:00:00 PM'],
  ['13:05:00', '1:05:00 PM'],
])('%s is shown as %s', (time, text) => expect(convertStartTimeForDisplay(time)).toBe(text))
