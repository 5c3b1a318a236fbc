import type { ChatMessage } from './Messaging'

/**
 * Merges arriving messages, which can be in any order and can repeat, into a list with the newest
 * first. Messages without an index are still waiting on this phone, and stay in front. Returns the
 * same list if nothing changes, and keeps the objects of unchanged messages.
 */
export function mergeMessages(
  held: readonly ChatMessage[],
  arriving: readonly ChatMessage[],
): readonly ChatMessage[] {
  const merged: ChatMessage[] = []
  let next = 0
  let hasChanged = false
  for (const message of [...arriving].sort((a, b) => b.index! - a.index!)) {
    if (merged.length > 0 && merged.at(-1)?.index === message.index) continue
    while (next < held.length && (held[next].index ?? Infinity) > message.index!) {
      merged.push(held[next++])
    }
    const previous = held[next]?.index === message.index ? held[next++] : null
    const current = previous ? replace(previous, message) : message
    hasChanged ||= current !== previous
    merged.push(current)
  }
  return hasChanged ? merged.concat(held.slice(next)) : held
}

/** Keeps `createdAt`, because only the phone that sent the message knows when it was written. */
function replace(previous: ChatMessage, message: ChatMessage) {
  const { createdAt } = previous
  const replacement = createdAt ? message.clone({ createdAt }) : message
  return replacement.equals(previous) ? previous : replacement
}

/** Returns true if both are the same message, for example a waiting one and its sent copy. */
export function isSameMessage(a: ChatMessage, b: ChatMessage) {
  const id = a.attributes?.message_id
  const isSame = id !== undefined && id === b.attributes?.message_id
  return isSame && a.authorIdentity === b.authorIdentity
}
