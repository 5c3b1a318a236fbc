/*
 * Checks the sun calculation just before and after known sunrises and sunsets, at two latitudes
 * and in both summer and winter.
 */
import { expect, test } from 'vitest'
import { isNight } from './isNight'

const chicago = { latitude: 41.88, longitude: -87.63 }
const anchorage = { latitude: 61.22, longitude: -149.9 }

// Sunrise and sunset according to almanacs.
test.each([
  ['Chicago, summer', chicago, '2024-06-21T05:15-05:00', '2024-06-21T20:29-05:00'],
  ['Chicago, winter', chicago, '2024-12-21T07:15-06:00', '2024-12-21T16:23-06:00'],
  ['Anchorage, winter', anchorage, '2024-12-21T10:14-09:00', '2024-12-21T15:41-09:00'],
])('night ends at sunrise and starts at sunset: %s', (_, place, sunrise, sunset) => {
  // Each time string carries its own UTC offset, so the result doesn't depend on the time zone of
  // the machine.
  const isNightAt = (time: string, minutes: number) =>
    isNight(place, Date.parse(time) + 60_000 * minutes)
  // The calculation may be off by less than five minutes, or one of the two results flips.
  expect([-5, 5].map(minutes => isNightAt(sunrise, minutes))).toEqual([true, false])
  expect([-5, 5].map(minutes => isNightAt(sunset, minutes))).toEqual([false, true])
})
