/*
 * Checks that messages keep their blocks as a conversation grows, and that the blocks near the
 * visible range are found with the right room around them.
 */
import { expect, test } from 'vitest'
import { divideMessages, findNearBlocks } from './nearBlocks'

const getBlocks = (indexes: readonly (number | null)[]) => {
  const blocks = divideMessages(indexes.map(index => ({ index })))
  return new Map(blocks.map(({ id, from, to }) => [id, indexes.slice(from, to)]))
}

test('messages stay in their blocks whatever comes before or after them', () => {
  const indexes = Array.from({ length: 30 }, (_, index) => index)
  // Index 7 is at position 0, so the first block holds 7 to 9, and the last one 20 and 21.
  const blocks = getBlocks(indexes.slice(7, 22))
  expect([...blocks.values()].flat()).toEqual(indexes.slice(7, 22))
  const later = getBlocks([...indexes, null, null])
  const [first, ...whole] = blocks.keys()
  expect(later.get(first!)).toEqual(expect.arrayContaining(blocks.get(first!)!))
  // The first and last blocks may still be filled up, so just those between them must be equal.
  for (const id of whole.slice(0, -1)) expect(later.get(id)).toEqual(blocks.get(id))
  // Sent, a message gets the next index.
  expect([...getBlocks([...indexes, 30, 31]).keys()]).toEqual([...later.keys()])
})

test.each([
  ['at the end', [-20, 25], [70, 100], 0],
  ['further up', [45, 55], [40, 60], 40],
  ['at the beginning', [85, 130], [0, 20], 80],
  ['beyond it', [300, 400], [0, 10], 90],
] as const)('%s the near blocks are drawn, and the others leave room', (_, range, drawn, below) => {
  // Blocks are 10 high, so `id * 10` is a block's distance from the top of the list.
  const blocks = Array.from({ length: 10 }, (_, id) => ({ id, from: id * 5, to: id * 5 + 5 }))
  const found = findNearBlocks(blocks, () => 10, range)
  expect([found.near[0]!.id * 10, found.near.at(-1)!.id * 10 + 10]).toEqual(drawn)
  expect(found).toMatchObject({ above: drawn[0], below })
})
