import type { DSBlock, DSHistory } from '../DSHistory'

/**
 * The blocks of several histories, oldest first. The histories come oldest first too, and each goes
 * back over those before it, so only what is new in it is taken.
 */
export function joinHistories(histories: readonly DSHistory[]): DSBlock[] {
  const joined: DSBlock[] = []
  for (const { blocks } of histories) {
    const last = joined.at(-1)
    const known = last ? blocks.findIndex(block => isSameOrOlder(block, last)) : -1
    const added = known < 0 ? [...blocks] : blocks.slice(0, known)
    joined.push(...added.reverse())
  }
  // A status that was replaced at once never applied: it must not interrupt a rest.
  return joined.filter((block, index) => startOf(block) !== startOf(joined[index + 1]))
}

function isSameOrOlder(block: DSBlock, last: DSBlock) {
  const difference = startOf(block)! - startOf(last)!
  return difference < 0 || (difference === 0 && block.dutyStatus === last.dutyStatus)
}

const startOf = (block: DSBlock | undefined) => block?.startTime.epochMilliseconds
