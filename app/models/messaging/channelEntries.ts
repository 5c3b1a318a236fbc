import type { ChannelEntry } from './ChannelEntry'
import type { ChatMessage, ChatMessageAuthor } from './Messaging'
import { mergeMessages } from './mergeMessages'

export const getSid = ({ chatChannel }: Pick<ChannelEntry, 'chatChannel'>) => chatChannel.twilioSid

export const findEntry = (entries: readonly ChannelEntry[], channelSid: string | null) =>
  entries.find(entry => getSid(entry) === channelSid)

/** Returns a copy with the changes, or the same entry if nothing differs. */
export function changeEntry(entry: ChannelEntry, changes: Partial<ChannelEntry>): ChannelEntry {
  const names = Object.keys(changes) as (keyof ChannelEntry)[]
  return names.every(name => changes[name] === entry[name]) ? entry : { ...entry, ...changes }
}

export function hasMessage({ channelMessages }: ChannelEntry, { index }: ChatMessage) {
  const next = channelMessages.find(other => other.index !== null && other.index <= index!)
  return next?.index === index
}

/**
 * Adds a message to those of the channel, unless it is older than all of them. Older messages are
 * loaded page by page when the driver scrolls back, so that none is missing in between.
 */
export function addMessage({ channelMessages }: ChannelEntry, message: ChatMessage) {
  const oldest = channelMessages.at(-1)?.index ?? -1
  return message.index! < oldest ? channelMessages : mergeMessages(channelMessages, [message])
}

/** Merges two lists of authors. If both have the same person, the arriving one is kept. */
export function mergeAuthors(
  authors: readonly ChatMessageAuthor[],
  arriving: readonly ChatMessageAuthor[],
) {
  let merged = authors
  for (const author of arriving) {
    const known = merged.find(({ identity }) => identity === author.identity)
    if (!known) merged = [...merged, author]
    else if (!known.equals(author)) merged = merged.map(item => (item === known ? author : item))
  }
  return merged
}

/** Merges a channel that was loaded again with the messages of its old entry. */
export const mergeEntries = (held: ChannelEntry, loaded: ChannelEntry): ChannelEntry => ({
  ...loaded,
  authors: mergeAuthors(held.authors, loaded.authors),
  channelMessages: mergeMessages(held.channelMessages, loaded.channelMessages),
  receivedNewMessages: held.receivedNewMessages || loaded.receivedNewMessages,
  completeUpTo: Math.max(held.completeUpTo, loaded.completeUpTo),
  hasEarlierMessages: held.hasEarlierMessages,
})

/** Puts the messages that haven't been sent yet in front of the channel's other messages. */
export function putUnsent(entry: ChannelEntry, unsentMessages: readonly ChatMessage[]) {
  const { channelMessages } = entry
  const unsent = unsentMessages
    .filter(message => message.chatChannelSid === getSid(entry))
    .reverse()
  const arrived = channelMessages.findIndex(message => message.index !== null)
  const count = arrived < 0 ? channelMessages.length : arrived
  const isShown =
    count === unsent.length && unsent.every((message, i) => message === channelMessages[i])
  return isShown
    ? entry
    : { ...entry, channelMessages: [...unsent, ...channelMessages.slice(count)] }
}
