/*
 * Checks when two values count as equal despite different precision, missing values or small
 * measuring differences.
 */
import { expect, test } from 'vitest'
import { recordEquals } from './recordEquals'

const at = (time: string) => Temporal.Instant.from(`2024-03-05T${time}Z`)

// The comparisons run while this table is built; the test body only checks their results. In the
// first row, 292.3 ms is cut to 292 ms.
test.each([
  ['a time equals its stored value', recordEquals(at('12:00:00.2923'), at('12:00:00.292')), true],
  ['times a millisecond apart differ', recordEquals(at('12:00:00.292'), at('12:00:00.293')), false],
  ['null equals undefined', recordEquals(null, undefined), true],
  ['miles less than 0.1 apart are equal', recordEquals.mileage(10.09, 10), true],
  ['miles 0.1 apart differ', recordEquals.mileage(10.1, 10), false],
  ['zero miles differ from a missing value', recordEquals.mileage(0, null), false],
])('%s', (_, isSame, expected) => {
  expect(isSame).toBe(expected)
})
