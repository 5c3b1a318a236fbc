/*
 * Checks the scaling rules with window sizes passed straight to createScaling, so the results
 * don't depend on the window that the module read when it was imported. Only the fixed font sizes
 * and the font names come through the theme's index.
 */
import { expect, test } from 'vitest'
import { fontFamily, fontSizes } from '.'
import { createScaling } from './scaling'

// The pairs lie at the edges of the steps. 538 / 360 * 2 + 0.01 is 2.999 and stays at 1, while 539
// gives 3.004 and reaches 1.25. 640 by 360 and 1280 by 800 show that rotation changes nothing.
test.each([
  [360, 640, 1],
  [640, 360, 1],
  [411, 823, 1],
  [538, 1000, 1],
  [539, 766, 1.25],
  [600, 960, 1.25],
  [768, 1024, 1.5],
  [800, 1280, 1.5],
  [1280, 800, 1.5],
  [1024, 1366, 1.75],
  [1080, 1920, 2],
])('a window of %d by %d has the scale factor %d', (width, height, factor) => {
  expect(createScaling(width, height).scaleFactor).toBe(factor)
})

// The four windows have the factors 1, 1.25, 1.5 and 2, so each one reads a different column of
// the tables.
test("sizes depend on the scale factor's bracket, and other values are rounded", () => {
  const [phone, small, tablet, large] = [
    createScaling(360, 640),
    createScaling(600, 960),
    createScaling(800, 1280),
    createScaling(1080, 1920),
  ] as const
  expect([phone, small, tablet, large].map(s => s.fontSizes.normalText)).toEqual([14, 17, 21, 25])
  expect([phone, small, tablet, large].map(s => s.commonSizes.size5)).toEqual([5, 6, 8, 9])
  // 10 * 1.25 is 12.5 and becomes 13, and 7 * 1.5 is 10.5 and becomes 11, so halves are rounded
  // up.
  expect([phone.scaleValue(10), small.scaleValue(10), tablet.scaleValue(7)]).toEqual([10, 13, 11])
  expect(fontSizes.normalText).toBe(14)
})

test('a font has the name that its platform uses', () => {
  expect(fontFamily('OpenSans')).toBe('OpenSans-Regular')
  // The cast gets a name past the type check that FontName would reject, to reach the error at run
  // time.
  expect(() => fontFamily('Papyrus' as never)).toThrow('missing font named Papyrus')
})
