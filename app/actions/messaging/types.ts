import { actionType } from 'app/core/store'
import type { ChannelEntry, ExpectedChannel } from 'app/models/messaging/ChannelEntry'
import type { ChatMessage, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import type { ChatConnectionState } from 'app/services/chat/types'

// Reports from the chat service to the task that keeps the driver's chat alive.
export const LOGIN_SUCCESS = actionType('messaging/LOGIN_SUCCESS')
export const LOGIN_FAILURE = actionType('messaging/LOGIN_FAILURE')
export const RENEW_SUCCESS = actionType('messaging/RENEW_SUCCESS')
export const RENEW_FAILURE = actionType('messaging/RENEW_FAILURE')
export const GET_NEW_TOKEN = actionType('messaging/GET_NEW_TOKEN')
export const SET_ONLINE_STATUS = actionType<{
  isOnline: boolean
  connectionState: ChatConnectionState | null
}>('messaging/SET_ONLINE_STATUS')

export const UPDATE_CHAT_CHANNELS = actionType<{ chatChannels: readonly ChannelEntry[] }>(
  'messaging/UPDATE_CHAT_CHANNELS',
)
/** The chat has reported a channel that the driver is in. */
export const CHAT_CHANNEL_JOINED = actionType<{ channelSid: string }>(
  'messaging/CHAT_CHANNEL_JOINED',
)
/** Channels to load, including loaded ones that may have missed a message. */
export const EXPECT_CHAT_CHANNELS = actionType<{ channelSids: readonly string[] }>(
  'messaging/EXPECT_CHAT_CHANNELS',
)
/** Everything that was missed before the channel was expected has been loaded. */
export const CHAT_CHANNEL_LOADED = actionType<{ entry: ChannelEntry; expected: ExpectedChannel }>(
  'messaging/CHAT_CHANNEL_LOADED',
)
export const REMOVE_CHAT_CHANNEL = actionType<{ channelSid: string }>(
  'messaging/REMOVE_CHAT_CHANNEL',
)
export const CLEAR_CHAT_CHANNELS = actionType('messaging/CLEAR_CHAT_CHANNELS')
export const UPDATE_TYPING_STATUS = actionType<{
  memberIdentity: string
  channelSid: string
  isTyping: boolean
}>('messaging/UPDATE_TYPING_STATUS')

/** A message has arrived. With `updateUnsentQueue`, it was written on this phone. */
export const ADD_MESSAGE = actionType<{
  chatMessage: ChatMessage
  author?: ChatMessageAuthor | null
  isOwnDevice: boolean
  updateUnsentQueue?: boolean
}>('messaging/ADD_MESSAGE')
/** Messages up to an index. None are missing between them and the ones in the store. */
export const ADD_MISSED_MESSAGES = actionType<{
  channelSid: string
  chatMessages: readonly ChatMessage[]
  completeUpTo: number
}>('messaging/ADD_MISSED_MESSAGES')
export const ADD_EARLIER_MESSAGES = actionType<{
  channelSid: string
  chatMessages: readonly ChatMessage[]
  hasEarlierMessages: boolean
  additionalAuthors: readonly ChatMessageAuthor[]
}>('messaging/ADD_EARLIER_MESSAGES')

// Messages written on this phone that haven't arrived yet. Each is identified by its `message_id`.
export const SET_UNSENT_MESSAGES = actionType<{ unsentMessages: readonly ChatMessage[] }>(
  'messaging/SET_UNSENT_MESSAGES',
)
export const UPDATE_MESSAGE = actionType<{ chatMessage: ChatMessage }>('messaging/UPDATE_MESSAGE')
/** The message was sent, and now has its index in the channel. */
export const SEND_SUCCESS = actionType<{ chatMessage: ChatMessage }>('messaging/SEND_SUCCESS')

export const BEGIN_DOWNLOADING_USER_AVATAR = actionType<{ identity: string; avatarId: string }>(
  'messaging/BEGIN_DOWNLOADING_USER_AVATAR',
)
export const END_DOWNLOADING_USER_AVATAR = actionType<{
  identity: string
  avatarId: string | null
  avatarPath: string | null
  success: boolean
}>('messaging/END_DOWNLOADING_USER_AVATAR')

export const SET_MESSAGING_TTS_OPTION = actionType<{ ttsOption: string }>(
  'messaging/SET_MESSAGING_TTS_OPTION',
)
export const SET_NOTIFICATION_SOUND_STATUS = actionType<{ status: boolean }>(
  'messaging/SET_NOTIFICATION_SOUND_STATUS',
)
export const SET_TTS_STATUS = actionType<{ status: boolean; ttsVoiceList: readonly object[] }>(
  'messaing/SET_TTS_STATUS',
)
