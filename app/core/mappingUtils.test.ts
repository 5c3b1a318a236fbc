/*
 * Checks the limits and rounding of distances, and how seconds are split: 16,090 m is just under
 * ten miles and keeps its decimal.
 */
import { expect, test } from 'vitest'
import { convertTime, formatDistance } from './mappingUtils'

test.each([
  [0, '0 ft'],
  [610, '2000 ft'],
  [612, '0.4 mi'],
  [16_090, '10.0 mi'],
  [16_100, '10 mi'],
  [null, ' '],
])('%s metres read "%s"', (meters, text) => {
  expect(formatDistance(meters)).toBe(text)
})

// Hours run past 24, negative times become zero, and null stays null in each part.
test.each([
  [59, [0, 0, 59]],
  [3725, [1, 2, 5]],
  [-5, [0, 0, 0]],
  [90_000, [25, 0, 0]],
  [null, [null, null, null]],
])('%s seconds are %o', (time, expected) => {
  const { hours, minutes, seconds } = convertTime(time)
  expect([hours, minutes, seconds]).toEqual(expected)
})
