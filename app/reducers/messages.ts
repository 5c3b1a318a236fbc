/*
 * Keeps the chat's channels, the queue of messages still to be sent, and the state of avatars and
 * speech. A channel is expected first, then loaded, and `putEntry` places its entry in the chat's
 * order; later changes go through `updateEntry`, which drops them if the channel isn't loaded.
 * Unsent messages live in `unsentMessages` and `showUnsent` brings them into the entries, so
 * handlers change the queue first and the entries follow. Both `updateEntry` and `showUnsent`
 * return the same state object when nothing has changed.
 */
import {
  ADD_EARLIER_MESSAGES,
  ADD_MESSAGE,
  ADD_MISSED_MESSAGES,
  BEGIN_DOWNLOADING_USER_AVATAR,
  CHAT_CHANNEL_JOINED,
  CHAT_CHANNEL_LOADED,
  CLEAR_CHAT_CHANNELS,
  END_DOWNLOADING_USER_AVATAR,
  EXPECT_CHAT_CHANNELS,
  REMOVE_CHAT_CHANNEL,
  SEND_SUCCESS,
  SET_MESSAGING_TTS_OPTION,
  SET_NOTIFICATION_SOUND_STATUS,
  SET_ONLINE_STATUS,
  SET_TTS_STATUS,
  SET_UNSENT_MESSAGES,
  UPDATE_CHAT_CHANNELS,
  UPDATE_MESSAGE,
  UPDATE_TYPING_STATUS,
} from 'app/actions/messaging/types'
import { on } from 'app/core/store'
import type { User } from 'app/models/ModelRegistry'
import type { ChannelEntry, ExpectedChannel } from 'app/models/messaging/ChannelEntry'
import {
  addMessage,
  changeEntry,
  findEntry,
  getSid,
  mergeAuthors,
  mergeEntries,
  putUnsent,
} from 'app/models/messaging/channelEntries'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import { isSameMessage, mergeMessages } from 'app/models/messaging/mergeMessages'
import type { ChatConnectionState } from 'app/services/chat/types'
import type { State } from 'app/types'
import { createDriverReducer } from './createDriverReducer'

export interface MessagesState {
  /** In the order in which the chat has listed them, not in which they were loaded. */
  chatChannels: readonly ChannelEntry[]
  /** The IDs of all channels that the driver is in, loaded or not. */
  channelOrder: readonly string[]
  /** Channels to load, including loaded ones that may have missed a message. */
  expectedChannels: readonly ExpectedChannel[]
  /**
   * Messages that the driver has written and that may not have arrived, oldest first. They are sent
   * one at a time, and refused ones are skipped.
   */
  unsentMessages: readonly ChatMessage[]
  /**
   * An avatar is listed here from the start of its download until its end, whether it succeeds or
   * not. Its old path is gone as soon as the download starts.
   */
  downloadingUserAvatars: readonly { identity: string; avatarId: string }[]
  userAvatarPaths: readonly { identity: string; avatarId: string; avatarPath: string }[]
  isOnline: boolean
  connectionState: ChatConnectionState | null
  ttsOption: string
  isNotificationSoundReady: boolean
  isTtsReady: boolean
  ttsVoiceList: readonly object[]
}

export const messagesReducer = createDriverReducer<MessagesState>(
  [
    on(UPDATE_CHAT_CHANNELS, (state, { chatChannels }) => chatChannels.reduce(putEntry, state)),
    on(CHAT_CHANNEL_JOINED, (state, { channelSid }) => {
      const { channelOrder } = state
      if (channelOrder.includes(channelSid)) return state
      return { ...state, channelOrder: [...channelOrder, channelSid] }
    }),
    on(EXPECT_CHAT_CHANNELS, (state, { channelSids }) => {
      const others = state.expectedChannels.filter(each => !channelSids.includes(each.channelSid))
      // Create new objects even for channels that are already expected, because
      // CHAT_CHANNEL_LOADED removes only the request object that it was given. A load that started
      // before this request therefore can't settle it, and the channel stays expected.
      const added = channelSids.map(channelSid => ({ channelSid }))
      return { ...state, expectedChannels: [...others, ...added] }
    }),
    on(CHAT_CHANNEL_LOADED, (state, { entry, expected }) => {
      // The driver has left the channel or logged out since it was requested.
      if (!state.expectedChannels.some(({ channelSid }) => channelSid === getSid(entry)))
        return state
      const held = findEntry(state.chatChannels, getSid(entry))
      const next = putEntry(state, held ? mergeEntries(held, entry) : entry)
      return { ...next, expectedChannels: state.expectedChannels.filter(each => each !== expected) }
    }),
    on(REMOVE_CHAT_CHANNEL, (state, { channelSid }) => ({
      ...state,
      chatChannels: state.chatChannels.filter(entry => getSid(entry) !== channelSid),
      channelOrder: state.channelOrder.filter(sid => sid !== channelSid),
      expectedChannels: state.expectedChannels.filter(each => each.channelSid !== channelSid),
    })),
    on(CLEAR_CHAT_CHANNELS, state => ({
      ...state,
      chatChannels: [],
      channelOrder: [],
      expectedChannels: [],
    })),
    on(UPDATE_TYPING_STATUS, (state, { channelSid, memberIdentity, isTyping }) =>
      updateEntry(state, channelSid, entry => {
        const isMember = entry.channelMembers.some(({ identity }) => identity === memberIdentity)
        const others = entry.typingMembers.filter(identity => identity !== memberIdentity)
        const typingMembers = isTyping && isMember ? [...others, memberIdentity] : others
        // The length is enough to compare, because at most this one member comes or goes. If
        // someone who is typing is reported again, 1 stays 1 and nothing changes.
        return typingMembers.length === entry.typingMembers.length ? {} : { typingMembers }
      }),
    ),

    on(ADD_MESSAGE, (state, { chatMessage, author, isOwnDevice, updateUnsentQueue }) => {
      const authors = author ? [author] : []
      if (updateUnsentQueue) {
        const others = state.unsentMessages.filter(message => !isSameMessage(message, chatMessage))
        const next = updateEntry(state, chatMessage.chatChannelSid, entry => ({
          authors: mergeAuthors(entry.authors, authors),
        }))
        // `updateEntry` has still worked with the old queue, so show the new one now. The message
        // is queued even if its channel isn't loaded.
        return showUnsent({ ...next, unsentMessages: [...others, chatMessage] })
      }
      return updateEntry(state, chatMessage.chatChannelSid, entry => {
        const channelMessages = addMessage(entry, chatMessage)
        // Count as new only what made the list longer, so a message that was already there doesn't
        // mark the channel as unread.
        const isNew = channelMessages.length > entry.channelMessages.length
        // `completeUpTo` moves only if the next index arrives: at 7, message 8 makes it 8, but
        // message 10 leaves it at 7, because 8 and 9 are missing.
        return {
          channelMessages,
          completeUpTo: entry.completeUpTo + Number(chatMessage.index === entry.completeUpTo + 1),
          authors: mergeAuthors(entry.authors, authors),
          receivedNewMessages: entry.receivedNewMessages || (isNew && !isOwnDevice),
        }
      })
    }),
    on(ADD_MISSED_MESSAGES, (state, { channelSid, chatMessages, completeUpTo }) =>
      updateEntry(state, channelSid, entry => ({
        channelMessages: mergeMessages(entry.channelMessages, chatMessages),
        completeUpTo: Math.max(entry.completeUpTo, completeUpTo),
      })),
    ),
    on(ADD_EARLIER_MESSAGES, (state, page) =>
      updateEntry(state, page.channelSid, entry => ({
        channelMessages: mergeMessages(entry.channelMessages, page.chatMessages),
        authors: mergeAuthors(entry.authors, page.additionalAuthors),
        hasEarlierMessages: page.hasEarlierMessages,
      })),
    ),
    on(SET_UNSENT_MESSAGES, (state, { unsentMessages }) =>
      showUnsent({ ...state, unsentMessages }),
    ),
    on(UPDATE_MESSAGE, (state, { chatMessage }) => {
      const unsentMessages = state.unsentMessages.map(message =>
        isSameMessage(message, chatMessage) ? chatMessage : message,
      )
      return showUnsent({ ...state, unsentMessages })
    }),
    on(SEND_SUCCESS, (state, { chatMessage }) => {
      const unsentMessages = state.unsentMessages.filter(
        message => !isSameMessage(message, chatMessage),
      )
      // If the message isn't queued, there is nothing to settle, so a second success for it
      // changes nothing.
      if (unsentMessages.length === state.unsentMessages.length) return state
      const next = showUnsent({ ...state, unsentMessages })
      // Go on with `next`: an update based on `state` would bring back the old queue. The message
      // is added after its unsent copy is gone, so it isn't shown twice.
      return updateEntry(next, chatMessage.chatChannelSid, entry => ({
        channelMessages: addMessage(entry, chatMessage),
      }))
    }),

    on(SET_ONLINE_STATUS, (state, { isOnline, connectionState }) => {
      // An offline phone isn't notified when someone stops typing.
      const outdated = state.chatChannels.filter(
        entry => !isOnline && entry.typingMembers.length > 0,
      )
      // Nothing is outdated while the phone is online; the reduction then returns its start value,
      // which already has the new status.
      return outdated
        .map(entry => ({ ...entry, typingMembers: [] }))
        .reduce(putEntry, { ...state, isOnline, connectionState })
    }),
    on(BEGIN_DOWNLOADING_USER_AVATAR, (state, { identity, avatarId }) => ({
      ...state,
      userAvatarPaths: state.userAvatarPaths.filter(avatar => avatar.identity !== identity),
      downloadingUserAvatars: [...state.downloadingUserAvatars, { identity, avatarId }],
    })),
    on(END_DOWNLOADING_USER_AVATAR, (state, { identity, avatarId, avatarPath, success }) => {
      const others = state.userAvatarPaths.filter(avatar => avatar.identity !== identity)
      // A success without an ID or a path leaves this empty, so the user ends up with no avatar. A
      // failure leaves the paths alone.
      const own = avatarId && avatarPath ? [{ identity, avatarId, avatarPath }] : []
      return {
        ...state,
        userAvatarPaths: success ? [...others, ...own] : state.userAvatarPaths,
        downloadingUserAvatars: state.downloadingUserAvatars.filter(
          download => download.identity !== identity,
        ),
      }
    }),
    on(SET_MESSAGING_TTS_OPTION, (state, { ttsOption }) => ({ ...state, ttsOption })),
    on(SET_NOTIFICATION_SOUND_STATUS, (state, { status }) => ({
      ...state,
      isNotificationSoundReady: status,
    })),
    on(SET_TTS_STATUS, (state, { status, ttsVoiceList }) => ({
      ...state,
      isTtsReady: status,
      ttsVoiceList,
    })),
  ],
  {
    chatChannels: [],
    channelOrder: [],
    expectedChannels: [],
    unsentMessages: [],
    downloadingUserAvatars: [],
    userAvatarPaths: [],
    isOnline: false,
    connectionState: null,
    ttsOption: 'SPEECH',
    isNotificationSoundReady: false,
    isTtsReady: false,
    ttsVoiceList: [],
  },
)

/** Adds a channel's entry, or replaces the old one. */
function putEntry(state: MessagesState, entry: ChannelEntry): MessagesState {
  const { chatChannels, channelOrder } = state
  const held = findEntry(chatChannels, getSid(entry))
  if (held) {
    const entries = chatChannels.map(item => (item === held ? entry : item))
    return showUnsent({ ...state, chatChannels: entries })
  }
  const getPlace = (item: ChannelEntry) => {
    const place = channelOrder.indexOf(getSid(item))
    // `indexOf` gives -1 for a channel that the chat hasn't listed, which would sort it to the
    // front. The large number puts it last: with the order a, b, the entries x, b, a become a, b,
    // x.
    return place < 0 ? Number.MAX_SAFE_INTEGER : place
  }
  // Sort a copy, because `sort` changes its array and the old state must stay as it is. The sort
  // is stable, so unlisted channels keep the order of loading.
  const entries = [...chatChannels, entry].sort((a, b) => getPlace(a) - getPlace(b))
  return showUnsent({ ...state, chatChannels: entries })
}

/** Changes a channel's entry. Does nothing if the channel isn't loaded. */
function updateEntry(
  state: MessagesState,
  channelSid: string | null,
  getChanges: (entry: ChannelEntry) => Partial<ChannelEntry>,
): MessagesState {
  const entry = findEntry(state.chatChannels, channelSid)
  if (!entry) return state
  const updated = changeEntry(entry, getChanges(entry))
  return updated === entry ? state : putEntry(state, updated)
}

/**
 * Makes the entries match the queue. `putEntry` ends here, and so do the handlers that change the
 * queue, because a new entry may lack the unsent messages and a new queue isn't shown yet. `map`
 * creates an array each time, so the entries are compared one by one, and the old state is kept if
 * none differs.
 */
function showUnsent(state: MessagesState): MessagesState {
  const chatChannels = state.chatChannels.map(entry => putUnsent(entry, state.unsentMessages))
  const hasChanged = chatChannels.some((entry, i) => entry !== state.chatChannels[i])
  return hasChanged ? { ...state, chatChannels } : state
}

/** Returns true if the menu has to show unread messages. Only some carriers use the chat. */
export const hasUnreadMessages = ({ carrier, messages, user }: State) =>
  Boolean(carrier?.isMessagingEnabled) && checkForUnreadMessages(messages.chatChannels, user) > 0

/** Returns how many messages the driver hasn't read. */
export const checkForUnreadMessages = (entries: readonly ChannelEntry[], user: User | null) =>
  entries.reduce((sum, entry) => sum + checkUnreadMessagesForChannel(entry, user), 0)

/**
 * Works with the difference of indexes rather than a count of the messages, because only a part of
 * them may be loaded. The messages have to be newest first. Numbers 6 to 9 are unread after 5,
 * which gives 4; two of the driver's own among them leave 2.
 */
export function checkUnreadMessagesForChannel(entry: UnreadEntry, user: User | null): number {
  const { channelMessages, receivedNewMessages, lastConsumedMessageIndex: readIndex } = entry
  if (channelMessages.length === 0) return 0
  const isOwn = ({ authorIdentity }: UnreadMessage) => authorIdentity === user?.remoteId
  const newest = channelMessages.find(message => !isOwn(message) && message.index != null)
  // Without a newer message or a known place of reading, the indexes tell nothing. The flag then
  // counts as 1 or 0.
  if (!newest || readIndex == null || newest.index! <= readIndex) return Number(receivedNewMessages)
  let unread = newest.index! - readIndex
  for (const message of channelMessages) {
    if (message.index == null) continue
    // From here on the indexes only fall, so the rest has been read.
    if (message.index <= readIndex) break
    // Don't count the driver's own messages. Each form of a trip sends one, even if the driver
    // doesn't look at the chat.
    if (isOwn(message) && message.index < newest.index!) unread--
  }
  return unread
}

type UnreadMessage = Pick<ChatMessage, 'authorIdentity' | 'index'>
type UnreadEntry = Pick<ChannelEntry, 'receivedNewMessages' | 'lastConsumedMessageIndex'> & {
  channelMessages: readonly UnreadMessage[]
}
