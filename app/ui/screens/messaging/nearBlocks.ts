import type { ChatMessage } from 'app/models/chat/Messaging'

/** Messages that are drawn together: those from one position up to another. */
export interface Block {
  id: number
  from: number
  to: number
}

const blockSize = 5

/** A message stays in its block, whatever comes before or after it. */
export function divideMessages(oldestFirst: readonly Pick<ChatMessage, 'index'>[]) {
  const newest = oldestFirst.findLastIndex(({ index }) => index !== null)
  // What isn't sent yet counts as if it came next.
  const shift = (oldestFirst[newest]?.index ?? -1) - newest
  const blocks: Block[] = []
  for (let from = 0; from < oldestFirst.length; from = blocks.at(-1)!.to) {
    const id = Math.floor((from + shift) / blockSize)
    const to = Math.min((id + 1) * blockSize - shift, oldestFirst.length)
    blocks.push({ id, from, to })
  }
  return blocks
}

/**
 * The blocks that lie between two distances from the end, at least the first of all, and how much room
 * the others take.
 */
export function findNearBlocks(
  blocks: readonly Block[],
  getHeight: (block: Block) => number,
  [nearest, farthest]: readonly [number, number],
) {
  const near: Block[] = []
  let [above, below] = [0, 0]
  let distance = 0
  for (const block of blocks.toReversed()) {
    const height = getHeight(block)
    if (distance > farthest) above += height
    else if (distance + height < nearest && block.from > 0) below += height
    else near.unshift(block)
    distance += height
  }
  return { near, above, below }
}
