/*
 * Checks the travel texts and the split of seconds with tables of inputs and expected results.
 */
import { expect, test } from 'vitest'
import { convertTime, formatDistance, formatTravelTime } from './formatTravel'

// 610 m is about 2001 ft, which rounds to 2000 and stays in feet. 612 m rounds to 2010, so it
// becomes miles, with one decimal below 10 miles.
test.each([
  [0, '0 ft'],
  [610, '2000 ft'],
  [612, '0.4 mi'],
  [16_090, '10.0 mi'],
  [16_100, '10 mi'],
  [null, ' '],
])('%s meters are shown as "%s"', (meters, text) => {
  expect(formatDistance(meters)).toBe(text)
})

test.each([
  [40, '< 1min', '< 1 min'],
  [2700, '45min', '45 min'],
  [3900, '1h 5min', '1 h 5 min'],
])('%d seconds of driving are shown as "%s" or "%s"', (seconds, short, long) => {
  expect([formatTravelTime(seconds), formatTravelTime(seconds, ' ')]).toEqual([short, long])
})

test.each([
  [59, [0, 0, 59]],
  [3725, [1, 2, 5]],
  [-5, [0, 0, 0]],
  [90_000, [25, 0, 0]],
  [null, [null, null, null]],
])('%s seconds are split into %o', (time, expected) => {
  const { hours, minutes, seconds } = convertTime(time)
  expect([hours, minutes, seconds]).toEqual(expected)
})
