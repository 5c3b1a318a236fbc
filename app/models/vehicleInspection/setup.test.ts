/*
 * Checks how the time that a driver picks, a search for parts and a typed odometer reading are
 * understood.
 */
import { expect, test } from 'vitest'
import { VehicleUnits } from './dvirConstants'
import { findUnits } from './findUnits'
import { checkInspectionTime } from './inspectionTime'
import { readOdometer } from './odometer'

// Central time changes from UTC-5 to UTC-6 on the November date, so 01:30 means both 06:30 and
// 07:30 UTC. At 06:45 only the first has passed, which leaves no choice to make. A time equal to
// the present is accepted.
test.each([
  ['2024-03-10', '02:30', '2024-03-14T12:00Z', 'nonexistent', ['08:30']],
  ['2024-11-03', '01:30', '2024-11-07T12:00Z', 'ambiguous', ['06:30', '07:30']],
  ['2024-11-03', '01:30', '2024-11-03T06:45Z', undefined, ['06:30']],
  ['2024-11-03', '01:30', '2024-11-03T06:15Z', 'ahead', []],
  ['2024-11-03', '05:30', '2024-11-03T11:30Z', undefined, ['11:30']],
])(
  'an inspection on %s at %s, entered at %s, has the issue: %s',
  (date, time, now, issue, expected) => {
    const picked = Temporal.PlainTime.from(time)
    const result = checkInspectionTime(date, picked, 'US/Central', Temporal.Instant.from(now))
    expect(result.issue).toBe(issue)
    expect(result.times.map(String)).toEqual(expected.map(utc => `${date}T${utc}:00Z`))
  },
)

test.each([
  [' tire ', ['Safety Equipment - Fire Extinguisher', 'Tire Chains', 'Tires', 'Trip Recorder']],
  ['FIFTH wheel', ['Fifth Wheel']],
  ['tarpaulin', []],
])('a search for "%s" finds the right parts of a truck', (pattern, expected) => {
  const found = findUnits(VehicleUnits, pattern).map(({ label }) => label)
  // `arrayContaining` allows further matches, and an empty list would accept any result. The next
  // line therefore checks that nothing is found for "tarpaulin".
  expect(found).toEqual(expect.arrayContaining(expected))
  expect(found.length === 0).toBe(expected.length === 0)
  expect(findUnits(VehicleUnits, '  ')).toHaveLength(44)
})

test.each([
  ['12.5 mi', 12.5],
  ['1,188,204', 1188204],
  // The driver has added a digit to "9,850".
  ['9,8500', 98500],
])('the odometer reading "%s" is %d', (text, expected) => expect(readOdometer(text)).toBe(expected))
