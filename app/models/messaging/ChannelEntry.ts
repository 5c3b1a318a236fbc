import type { ChatChannel, ChatChannelMember, ChatMessage, ChatMessageAuthor } from './Messaging'

/** A channel as the chats show it. */
export interface ChannelEntry {
  chatChannel: ChatChannel
  channelMembers: readonly ChatChannelMember[]
  /** One for each who wrote one of the messages. */
  authors: readonly ChatMessageAuthor[]
  /** Newest first. */
  channelMessages: readonly ChatMessage[]
  /** From the oldest of them up to this index none is missing; -1 when there are none. */
  completeUpTo: number
  /** The identities of the members who are writing. */
  typingMembers: readonly string[]
  /** A message written elsewhere arrived since the driver last read the channel. */
  receivedNewMessages: boolean
  hasEarlierMessages: boolean
  /** The newest message that the driver has read. */
  lastConsumedMessageIndex: number | null
}

/** A new one each time something may have been missed. */
export interface ExpectedChannel {
  readonly channelSid: string
}
