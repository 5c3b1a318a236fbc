/*
 * Checks how fractional hours are split and rounded, including values just off a whole minute.
 */
import { expect, test } from 'vitest'
import { extractTimeValues } from './hours'

// 10.999999 hours leave 59.99994 minutes, which even `floor` counts as 60, giving 11:0.
test.each([
  [2.5, '2:30', '2:30', '2:30'],
  [10.99999, '10:59', '11:0', '11:0'],
  [10.999999, '11:0', '11:0', '11:0'],
  [1.0001, '1:0', '1:0', '1:1'],
  [3, '3:0', '3:0', '3:0'],
])('%d hours are shown as %s, rounded as %s, and rounded up as %s', (time, ...expected) => {
  const texts = (['floor', 'nearest', 'ceiling'] as const).map(rounding => {
    const { hours, minutes } = extractTimeValues(time, rounding)
    return `${hours}:${minutes}`
  })
  expect(texts).toEqual(expected)
})
