/*
 * Drives a `TwilioChatClient` with a plain event emitter as the provider's client and a small
 * object as its socket. Events are emitted on the emitter, and whatever the chat passes to its
 * listener is collected in order in `heard`. Calls in the other direction end at a simulated
 * conversation, which serves pages of messages from an array or rejects. The helpers build new
 * objects for each call to `open`, so no state passes from one test to the next.
 */
import { EventEmitter } from 'node:events'
import type { Client, Conversation, Message, Participant, User } from '@twilio/conversations'
import { ChatError } from 'app/models/ChatError'
import { expect, test, vi } from 'vitest'
import type { ChatListener } from '../types'
import { TwilioChatClient } from './TwilioChatClient'

// Simulated objects with the names and types of the provider's package.

const dateCreated = new Date('2024-03-10T12:00:00Z')

function createMessage(index: number) {
  const message: Partial<Message> = {
    sid: `IM${index}`,
    index,
    author: '9',
    body: `${index}`,
    dateCreated,
    attributes: { format: 'pre' },
    conversation: { sid: 'CH1' } as Conversation,
  }
  return message as Message
}

/**
 * Creates a conversation whose client has cached the messages up to `known`. It has to request
 * others.
 */
function createConversation({ count = 0, known = count - 1, ...fields }: Settings = {}) {
  // The index of a message is also its position in the array, so the bounds of a slice can be
  // calculated from indexes.
  const all = Array.from({ length: count }, (_, index) => createMessage(index))
  // Without an anchor, the page ends at `known`, as if read from a stale cache. With 50 messages
  // and `known` 40, a size of 3 gives 38 to 40, but an anchor beyond the end is cut to the count
  // and gives 47 to 49.
  const getMessages = (size = 30, anchor = known): ReturnType<Conversation['getMessages']> => {
    // `anchor` is the last index included, while `end` is exclusive, hence the 1.
    const end = Math.min(anchor + 1, count)
    const start = Math.max(end - size, 0)
    return Promise.resolve({
      items: all.slice(start, end),
      hasPrevPage: start > 0,
      hasNextPage: end < count,
      // The earlier page ends right before this one. After 46 to 49 with a size of 4, the anchor
      // 45 gives 42 to 45, without a gap or a duplicate.
      prevPage: () => getMessages(size, start - 1),
      nextPage: () => getMessages(size, end + size - 1),
    })
  }
  // `fields` is spread last, so a test can replace any of these, for example `sendMessage`. The
  // attributes are text on purpose, because they must then be converted to null.
  const conversation: Partial<Conversation> = {
    sid: 'CH1',
    dateCreated,
    friendlyName: 'Dispatch',
    uniqueName: null,
    attributes: 'none',
    lastReadMessageIndex: 4,
    getMessages,
    ...fields,
  }
  return conversation as Conversation
}

type Settings = Partial<Conversation> & { count?: number; known?: number }

/**
 * Events have to be emitted on `client`, but the state and the token updates belong to `socket`.
 * The chat keeps this very `socket` object, so a test may still replace its methods after opening.
 */
function open(conversation = createConversation()) {
  const client = Object.assign(new EventEmitter(), {
    connectionState: 'connected',
    // Used for any channel that hasn't been announced by "conversationJoined", as in the tests
    // that call the chat without emitting events first.
    getConversationBySid: async () => conversation,
    getUser: async () => user,
  }) as unknown as Client
  const socket = {
    state: 'connected' as Client['connectionState'],
    updateToken: vi.fn(async (_token: string) => {}),
    disconnect: async () => {
      socket.state = 'disconnected'
    },
  }
  const heard: unknown[] = []
  const listener: ChatListener = {
    // Events without a value are recorded as the bare name, like connection states, so both kinds
    // appear in one list and their relative order is checked, too.
    emit: (event, value) => heard.push(value === undefined ? event : [event, value]),
    setConnectionState: state => heard.push(state),
  }
  return { chat: new TwilioChatClient(client, socket, listener), client, socket, heard }
}

const person = { identity: '9', online: true, attributes: { role: 'dispatcher' } }
const user = {
  identity: '9',
  isOnline: true,
  attributes: person.attributes,
} as Partial<User> as User
const participant = {
  sid: 'MB9',
  identity: '9',
  lastReadMessageIndex: 3,
  conversation: { sid: 'CH1' } as Conversation,
} as Participant
/**
 * Without an identity, `toMember` returns null and the event is dropped.
 */
const byTextMessage = { ...participant, identity: null } as Participant

const channel = {
  sid: 'CH1',
  dateCreated,
  friendlyName: 'Dispatch',
  uniqueName: null,
  attributes: null,
  lastConsumedMessageIndex: 4,
}
const member = { sid: 'MB9', identity: '9', channel: { sid: 'CH1' }, lastConsumedMessageIndex: 3 }

// Eight events go in and seven come out, because the participant by text message isn't announced.
// Reasons without another name, such as "attributes", pass through unchanged.
test('events of the provider are converted to the names that the chat uses', () => {
  const { client, heard } = open()
  const conversation = createConversation()
  client.emit('conversationJoined', conversation)
  client.emit('conversationUpdated', { conversation, updateReasons: ['lastReadMessageIndex'] })
  client.emit('participantJoined', byTextMessage)
  client.emit('participantUpdated', { participant, updateReasons: ['lastReadMessageIndex'] })
  client.emit('typingStarted', participant)
  client.emit('userUpdated', { user, updateReasons: ['attributes', 'reachabilityOnline'] })
  client.emit('messageAdded', createMessage(5))
  client.emit('tokenAboutToExpire')
  expect(heard).toEqual([
    ['channelJoined', channel],
    ['channelUpdated', { channel, updateReasons: ['lastConsumedMessageIndex'] }],
    ['memberUpdated', { member, updateReasons: ['lastConsumedMessageIndex'] }],
    ['typingStarted', member],
    ['userUpdated', { user: person, updateReasons: ['attributes', 'online'] }],
    [
      'messageAdded',
      {
        sid: 'IM5',
        index: 5,
        channel: { sid: 'CH1' },
        author: '9',
        body: '5',
        timestamp: dateCreated,
        attributes: { format: 'pre' },
      },
    ],
    'tokenWillExpire',
  ])
})

// The first "connected" is reported as "connecting", since the login isn't complete until
// "initialized". The connection error adds nothing to the list, because the outcome of the login
// has been reported by then. Only the second "connected" announces the stored channel again.
test('the driver is online after the login, and joins the channels again after a lost connection', () => {
  const { client, heard } = open()
  client.emit('connectionStateChanged', 'connected')
  client.emit('initialized')
  client.emit('conversationJoined', createConversation())
  client.emit('connectionStateChanged', 'retrying')
  client.emit('connectionError', { terminal: false, message: 'Socket error' })
  client.emit('connectionStateChanged', 'connected')
  expect(heard).toEqual([
    'connecting',
    'connected',
    'loginSuccess',
    ['channelJoined', channel],
    'disconnected',
    'connected',
    ['channelJoined', channel],
  ])
})

// Having been connected once is enough for `retry` to return false, even though the socket's state
// is still "connected" here. "disconnected" must come before "loginFailure".
test('a client that fails after it has connected is replaced', () => {
  const { chat, client, heard } = open()
  client.emit('connectionStateChanged', 'connected')
  client.emit('initFailed', { error: { terminal: true, message: 'No configuration' } })
  expect(heard).toEqual(['connecting', 'disconnected', 'loginFailure'])
  expect(chat.retry('b')).toBe(false)
})

test('the outcome of a token update is reported', async () => {
  const { chat, socket, heard } = open()
  chat.updateToken('b')
  // The outcome arrives after the promise has settled, so it has to be polled. `heard` isn't
  // emptied, which is why the second check lists both outcomes.
  await expect.poll(() => heard).toEqual(['tokenUpdateSuccess'])
  socket.updateToken.mockRejectedValue(new Error('refused'))
  chat.updateToken('c')
  await expect.poll(() => heard).toEqual(['tokenUpdateSuccess', 'tokenUpdateFailure'])
})

test('a socket that ignores the first disconnect is still closed', async () => {
  const { chat, socket } = open()
  const { disconnect } = socket
  // Only the first call is replaced by one that resolves and leaves the state alone. The second
  // reaches the original method, so `close` has to repeat the call to get out of its loop.
  socket.disconnect = vi.fn(disconnect).mockResolvedValueOnce()
  await chat.close()
  expect(socket.state).toBe('disconnected')
})

// The columns after the range are the first and last index, then `hasEarlier` and `hasLater`. For
// 4 messages from 5 on, pages are read backward from 46 to 49 until one starts at 2. The messages
// 5 to 49 remain, and the first four of them, 5 to 8, are returned.
test.each([
  ['the newest', { count: 3 }, [47, 49], true, false],
  ['those up to an index', { count: 30, upTo: 40 }, [11, 40], true, true],
  ['the first', { count: 30, upTo: 9 }, [0, 9], false, true],
  ['those from an index on', { count: 4, from: 5 }, [5, 8], true, true],
  ['those in a range', { count: 30, from: 40, upTo: 44 }, [40, 44], true, true],
])('a client that has cached 41 of 50 messages returns %s', async (_, range, ends, ...more) => {
  const { chat } = open(createConversation({ count: 50, known: 40 }))
  const { items, hasEarlier, hasLater } = await chat.getMessages('CH1', range)
  expect([items[0]?.index, items.at(-1)?.index]).toEqual(ends)
  expect([hasEarlier, hasLater]).toEqual(more)
})

// Client errors are final except for a few such as 429. An error without a status counts as 0,
// which is outside the range from 400 to 499, so it is treated as a lost connection.
test.each([
  [{ status: 404 }, ChatError.ChannelNotFound],
  [{ status: 400 }, ChatError.MessageRefused],
  [{ status: 403 }, ChatError.MessageRefused],
  [{ status: 429 }, ChatError.ConnectionFailed],
  [{ status: 503 }, ChatError.ConnectionFailed],
  [{}, ChatError.ConnectionFailed],
])('a message that fails with %j is reported as %s', async (fields, code) => {
  const failure = Object.assign(new Error('Bad'), fields)
  const { chat } = open(createConversation({ sendMessage: () => Promise.reject(failure) }))
  await expect(chat.sendMessage('CH1', 'Hi', {})).rejects.toMatchObject({ code })
})
