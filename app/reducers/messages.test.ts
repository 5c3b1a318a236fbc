/*
 * Checks the message reducer through its actions, and its count of unread messages directly. The
 * helpers build small actions and entries, and `reduce` runs them in order from the initial state,
 * so a test reads as the sequence of events on the phone. One expectation uses `toBe` on a list:
 * it has to be the same object, not only an equal one, because unchanged data keeps its identity.
 */
import {
  CHAT_CHANNEL_JOINED,
  CHAT_CHANNEL_LOADED,
  EXPECT_CHAT_CHANNELS,
  SEND_SUCCESS,
  SET_ONLINE_STATUS,
  SET_UNSENT_MESSAGES,
} from 'app/actions/messaging/types'
import { User } from 'app/models/ModelRegistry'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { getSid } from 'app/models/messaging/channelEntries'
import { ChatChannel, ChatMessage } from 'app/models/messaging/Messaging'
import { expect, test } from 'vitest'
import { checkUnreadMessagesForChannel, messagesReducer } from './messages'

const user = new User({ remoteId: 'driver' })
const from = (authorIdentity: string, index?: number) => ({ authorIdentity, index: index ?? null })

// An `index` of null stands for a message without a number. With 5 read and 9 the newest from
// others, 9 - 5 = 4 are unread; the driver's 12 lies above 9 and takes nothing off. In the next
// row the driver's 8 and 6 lie between, so 4 - 2 = 2 remain.
test.each([
  ['no messages', [], 5, true, 0],
  ['never read', [from('office', 9)], null, false, 0],
  ['never read, new ones', [from('office', 9)], null, true, 1],
  ['read up to 5', [from('driver', 12), from('office'), from('office', 9)], 5, false, 4],
  ['own ones in between', [from('office', 9), from('driver', 8), from('driver', 6)], 5, false, 2],
  ['all read', [from('office', 4)], 5, false, 0],
  ['all read, new ones', [from('office', 4)], 5, true, 1],
])(
  'the unread messages of a channel are counted: %s',
  (_, channelMessages, lastConsumedMessageIndex, isNew, count) => {
    const entry = { channelMessages, lastConsumedMessageIndex, receivedNewMessages: isNew }
    expect(checkUnreadMessagesForChannel(entry, user)).toBe(count)
  },
)

/**
 * Messages are listed newest first, so the first index is the one up to which the entry is
 * complete; -1 means that it has none.
 */
const createEntry = (sid: string, channelMessages: ChatMessage[] = []): ChannelEntry => ({
  chatChannel: new ChatChannel({ twilioSid: sid }),
  channelMembers: [],
  authors: [],
  channelMessages,
  completeUpTo: channelMessages[0]?.index ?? -1,
  typingMembers: [],
  receivedNewMessages: false,
  hasEarlierMessages: false,
  lastConsumedMessageIndex: null,
})

/**
 * The inner call gets no state and an action that no handler knows, so it returns the initial
 * state.
 */
const reduce = (...actions: { type: string; [field: string]: unknown }[]) =>
  actions.reduce(messagesReducer, messagesReducer(undefined, { type: '' }))

const expectChannels = (...channelSids: string[]) => ({ type: EXPECT_CHAT_CHANNELS, channelSids })
const join = (channelSid: string) => ({ type: CHAT_CHANNEL_JOINED, channelSid })
const load = (entry: ChannelEntry) => ({ type: CHAT_CHANNEL_LOADED, entry })

test('channels are sorted as the chat has listed them, not as they were loaded', () => {
  const late = createEntry('c')
  const { chatChannels } = reduce(
    // A channel is requested first if a message is waiting for it.
    expectChannels('b'),
    join('a'),
    join('b'),
    expectChannels('a'),
    load(createEntry('b')),
    load(createEntry('a')),
    // The driver has left the chat since the channel was requested.
    load(late),
  )
  // 'b' was loaded first, but 'a' joined first. 'c' was never expected, so its entry is dropped.
  expect(chatChannels.map(getSid)).toEqual(['a', 'b'])
})

test('a channel that is loaded again keeps unsent messages, and its identity if nothing is new', () => {
  const message = new ChatMessage({ chatChannelSid: 'a', index: 0, text: 'Hello' })
  const attributes = { message_id: '1' }
  const own = new ChatMessage({ chatChannelSid: 'a', text: 'Hi', attributes, sendStatus: 'unsent' })
  const before = reduce(
    { type: SET_UNSENT_MESSAGES, unsentMessages: [own] },
    expectChannels('a'),
    load(createEntry('a', [message])),
  )
  expect(before.chatChannels[0].channelMessages).toEqual([own, message])
  // The copy has the same content but is another object, so the old list can only survive if the
  // merge compares content.
  const again = [expectChannels('a'), load(createEntry('a', [new ChatMessage({ ...message })]))]
  const after = again.reduce(messagesReducer, before)
  expect(after.chatChannels[0].channelMessages).toBe(before.chatChannels[0].channelMessages)
})

test('a message that turns out to have arrived long ago leaves no gap in its channel', () => {
  const newest = new ChatMessage({ chatChannelSid: 'a', index: 40, text: 'Hello' })
  const attributes = { message_id: '1' }
  const own = new ChatMessage({ chatChannelSid: 'a', text: 'Hi', attributes, sendStatus: 'failed' })
  const { chatChannels } = reduce(
    { type: SET_UNSENT_MESSAGES, unsentMessages: [own] },
    expectChannels('a'),
    load(createEntry('a', [newest])),
    { type: SEND_SUCCESS, chatMessage: own.clone({ index: 5, sendStatus: 'sent' }) },
  )
  // The channel holds only message 40, and showing 5 next to it would hide that 6 to 39 aren't
  // loaded. So the message leaves the queue and isn't shown either.
  expect(chatChannels[0].channelMessages).toEqual([newest])
})

test.each([
  ['goes offline', [{ type: SET_ONLINE_STATUS, isOnline: false, connectionState: 'disconnected' }]],
  ['loads the channel again', [expectChannels('a'), load(createEntry('a'))]],
])('no member is shown as typing after the phone %s', (_, actions) => {
  const entry = { ...createEntry('a'), typingMembers: ['ruth'] }
  const before = reduce(expectChannels('a'), load(entry))
  const { chatChannels } = actions.reduce(messagesReducer, before)
  expect(chatChannels[0].typingMembers).toEqual([])
})
