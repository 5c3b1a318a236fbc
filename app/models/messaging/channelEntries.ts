import type { ChannelEntry } from './ChannelEntry'
import type { ChatMessage, ChatMessageAuthor } from './Messaging'
import { mergeMessages } from './mergeMessages'

export const getSid = ({ chatChannel }: Pick<ChannelEntry, 'chatChannel'>) => chatChannel.twilioSid

export const findEntry = (entries: readonly ChannelEntry[], channelSid: string | null) =>
  entries.find(entry => getSid(entry) === channelSid)

/** Gives the same entry when nothing differs. */
export function changeEntry(entry: ChannelEntry, changes: Partial<ChannelEntry>): ChannelEntry {
  const names = Object.keys(changes) as (keyof ChannelEntry)[]
  return names.every(name => changes[name] === entry[name]) ? entry : { ...entry, ...changes }
}

export function hasMessage({ channelMessages }: ChannelEntry, { index }: ChatMessage) {
  const next = channelMessages.find(other => other.index !== null && other.index <= index!)
  return next?.index === index
}

/** One from before the oldest message comes when the driver looks back, with those between them. */
export function addMessage({ channelMessages }: ChannelEntry, message: ChatMessage) {
  const oldest = channelMessages.at(-1)?.index ?? -1
  return message.index! < oldest ? channelMessages : mergeMessages(channelMessages, [message])
}

/** One for each identity, the last one given. */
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

/** A channel that was loaded anew, with the messages that the old entry holds. */
export const mergeEntries = (held: ChannelEntry, loaded: ChannelEntry): ChannelEntry => ({
  ...loaded,
  authors: mergeAuthors(held.authors, loaded.authors),
  channelMessages: mergeMessages(held.channelMessages, loaded.channelMessages),
  receivedNewMessages: held.receivedNewMessages || loaded.receivedNewMessages,
  completeUpTo: Math.max(held.completeUpTo, loaded.completeUpTo),
  hasEarlierMessages: held.hasEarlierMessages,
})

/** Puts what hasn't arrived before the other messages of its channel. */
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
