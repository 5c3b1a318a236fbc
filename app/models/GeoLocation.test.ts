/*
 * Checks distances and headings against values known from geometry.
 */
import { expect, test } from 'vitest'
import { GeoLocation } from './GeoLocation'

test('distances and headings follow the great circle', () => {
  const origin = new GeoLocation({ latitude: 0, longitude: 0 })
  expect(origin.distanceTo(0, 0)).toBe(0)
  // A quarter of the circumference: 3959 × π / 2.
  expect(origin.distanceTo(0, 90)).toBeCloseTo(6218.78, 2)
  expect(origin.distanceTo(90, 0, 'km')).toBeCloseTo(10_007.54, 2)
  expect(origin.headingTo(0, 10)).toBe(90)
  expect(origin.headingTo(10, 0)).toBe(0)
  // The points are 180° of longitude apart, so the shortest way crosses the pole.
  expect(new GeoLocation({ latitude: 45, longitude: 10 }).headingTo(45, -170)).toBeCloseTo(0)
})
