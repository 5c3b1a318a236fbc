import type { ChatMessage } from './Messaging'

/**
 * Puts messages that have come, in whatever order and however often, in their places. The list is
 * newest first; those in it without an index, which wait on this phone, stay in front. What is as it
 * was keeps its identity, and so does the list.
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

/** Only this phone knows when its message was written. */
function replace(previous: ChatMessage, message: ChatMessage) {
  const { createdAt } = previous
  const replacement = createdAt ? message.clone({ createdAt }) : message
  return replacement.equals(previous) ? previous : replacement
}

/** Whether both are one message that was written here, wherever it has got to. */
export function isSameMessage(a: ChatMessage, b: ChatMessage) {
  const id = a.attributes?.message_id
  const isSame = id !== undefined && id === b.attributes?.message_id
  return isSame && a.authorIdentity === b.authorIdentity
}
