import { expect, test } from 'vitest'
import { toPlainNumber } from './toPlainNumber'

test.each([
  ['$1,284.50', '1284.50'],
  [' -$1,284,500 ', '-1284500'],
  ['80,000 lbs', '80000 lbs'],
  ['$412.77', '412.77'],
  // These may be mistakes, so the validators should see them.
  ['1,28', '1,28'],
  ['12,8450', '12,8450'],
  ['1284,500', '1284,500'],
])('the number "%s" is read as "%s"', (text, expected) => {
  expect(toPlainNumber(text)).toBe(expected)
})
