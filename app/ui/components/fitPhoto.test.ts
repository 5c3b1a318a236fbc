/*
 * Checks fitPhoto with a 280 by 360 box: limited by width, by height, by doubling, and without a
 * size.
 */
import { expect, test } from 'vitest'
import { fitPhoto } from './fitPhoto'

test.each([
  [4000, 3000, 280, 210],
  [1000, 3000, 120, 360],
  [100, 50, 200, 100],
  [0, 0, 280, 360],
])('a photo of %d by %d is drawn at %d by %d', (width, height, ...size) => {
  expect(Object.values(fitPhoto(width, height, { width: 280, height: 360 }))).toEqual(size)
})
