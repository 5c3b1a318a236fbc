import type { ChatChannel, ChatChannelMember, ChatMessage, ChatMessageAuthor } from './Messaging'

/** A channel with everything that the chat shows of it. */
export interface ChannelEntry {
  chatChannel: ChatChannel
  channelMembers: readonly ChatChannelMember[]
  /** The people who wrote the messages, each one once. */
  authors: readonly ChatMessageAuthor[]
  /** Newest first. */
  channelMessages: readonly ChatMessage[]
  /** No message is missing between the oldest one and this index. -1 if there are no messages. */
  completeUpTo: number
  /** The identities of the members who are typing. */
  typingMembers: readonly string[]
  /** A message from another person or phone arrived since the driver last read the channel. */
  receivedNewMessages: boolean
  hasEarlierMessages: boolean
  /** The newest message that the driver has read. */
  lastConsumedMessageIndex: number | null
}

/**
 * A channel to load. Whenever the phone may have missed a message, a new object replaces the old
 * one. If that happens during a load, the channel is loaded again.
 */
export interface ExpectedChannel {
  readonly channelSid: string
}
