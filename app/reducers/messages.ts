import type { ChannelEntry } from 'app/models/chat/ChannelEntry'
import type { ChatMessage } from 'app/models/chat/Messaging'
import type { User } from 'app/models/ModelRegistry'
import type { ChatConnectionState } from 'app/services/chat/types'
import type { State } from 'app/types'
import { createDriverReducer } from './createDriverReducer'

export interface MessagesState {
  chatChannels: readonly ChannelEntry[]
  /** Oldest first; only the first is ever being sent. */
  unsentMessages: readonly ChatMessage[]
  downloadingUserAvatars: readonly { identity: string; avatarId: string }[]
  userAvatarPaths: readonly { identity: string; avatarId: string; avatarPath: string }[]
  isOnline: boolean
  connectionState: ChatConnectionState | null
  ttsOption: string
  isNotificationSoundReady: boolean
  isTtsReady: boolean
  ttsVoiceList: readonly object[]
}

export const messagesReducer = createDriverReducer<MessagesState>([], {
  chatChannels: [],
  unsentMessages: [],
  downloadingUserAvatars: [],
  userAvatarPaths: [],
  isOnline: false,
  connectionState: null,
  ttsOption: 'SPEECH',
  isNotificationSoundReady: false,
  isTtsReady: false,
  ttsVoiceList: [],
})

/** Whether the menu has news; only some carriers have chats. */
export const hasUnreadMessages = ({ carrier, messages, user }: State) =>
  Boolean(carrier?.isMessagingEnabled) && checkForUnreadMessages(messages.chatChannels, user) > 0

/** How many messages the driver hasn't read. */
export const checkForUnreadMessages = (entries: readonly ChannelEntry[], user: User | null) =>
  entries.reduce((sum, entry) => sum + checkUnreadMessagesForChannel(entry, user), 0)

export function checkUnreadMessagesForChannel(entry: UnreadEntry, user: User | null): number {
  const { channelMessages, receivedNewMessages, lastConsumedMessageIndex: readIndex } = entry
  if (channelMessages.length === 0) return 0
  const newest = channelMessages.find(
    message => message.authorIdentity !== user?.remoteId && message.index != null,
  )
  const unread = newest && readIndex != null ? Math.max(0, newest.index! - readIndex) : 0
  return unread || Number(receivedNewMessages)
}

type UnreadEntry = Pick<ChannelEntry, 'receivedNewMessages' | 'lastConsumedMessageIndex'> & {
  channelMessages: readonly Pick<ChatMessage, 'authorIdentity' | 'index'>[]
}
