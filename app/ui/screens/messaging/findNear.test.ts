/*
 * Checks which items `findNear` selects from a list whose distances are measured from its end.
 */
import { expect, test } from 'vitest'
import { findNear } from './findNear'

// Ten items are 10 high. For 45 to 55, the last four end at 40 and are skipped, and two more bring
// `reach` to 60.
test.each([
  ['at the end', [-20, 25], { from: 7, to: 10, below: 0, reach: 30 }],
  ['further up', [45, 55], { from: 4, to: 6, below: 40, reach: 60 }],
  ['at the start', [85, 130], { from: 0, to: 2, below: 80, reach: 100 }],
  ['beyond the start', [300, 400], { from: 0, to: 1, below: 90, reach: 100 }],
] as const)('the nearby items and the space below them are found %s', (_, range, found) => {
  expect(findNear(Array(10).fill(10), Number, range)).toEqual(found)
})

test('an empty list has no nearby items', () => {
  expect(findNear([], Number, [0, 100])).toEqual({ from: 0, to: 0, below: 0, reach: 0 })
})
