import type {
  ChatMessageAttributes,
  TwilioChannel,
  TwilioMember,
  TwilioMessage,
  TwilioUser,
} from 'app/models/messaging/Messaging'
import type { ChatEvents, MessageRange } from '../types'

// The chat that the back-end runs itself: a POST to `/v1/chat/<operation>`, JSON both ways, the
// token as the bearer's (`Authorization: Bearer <token>`). Times are ISO 8601 texts.
//
// Refusals that another try would only repeat:
//   401 the token is unknown or has expired
//   404 the channel is gone or not the caller's, or there is no such user
//   413 text and attributes of a message take more than `MESSAGE_LIMIT`
//   422 the input is none that the operation knows, such as a message without text
// After any other failure the same request may be sent again.

/** What tokens of this chat begin with. */
export const TOKEN_PREFIX = 'korvanta-chat:'

/** In milliseconds: how long a request for news is held open when there are none. */
export const HOLDING_TIME = 25_000

/** In bytes of UTF-8: the text and the JSON of the attributes together. */
export const MESSAGE_LIMIT = 32_000

/** In milliseconds: a typing sign that isn't repeated ends by itself. */
export const TYPING_TIME = 5000

export interface ChatOperations {
  /**
   * News after those that the cursor stands for. If it may be held, the request waits until there are
   * some; else the answer, which also proves the line and the token, comes at once.
   */
  news: [input: { cursor: string | null; mayBeHeld: boolean }, output: News]
  join: [input: InChannel, output: object]
  channel: [input: InChannel, output: Written<TwilioChannel>]
  members: [input: InChannel, output: { members: { member: TwilioMember; user: TwilioUser }[] }]
  user: [input: { identity: string }, output: TwilioUser]
  messages: [input: InChannel & MessageRange, output: WrittenPage]
  /** A message whose `message_id` has arrived before isn't taken again; its index comes back. */
  send: [
    input: InChannel & { text: string; attributes: ChatMessageAttributes },
    output: { index: number },
  ]
  type: [input: InChannel & { isTyping: boolean }, output: object]
  /** "all" is up to the newest one. */
  read: [input: InChannel & { index: number | null | 'all' }, output: object]
}

export interface News {
  cursor: string
  /**
   * The cursor was none, or too old to go on from: the events have a "channelJoined" for each
   * channel, and channels that are not among them are gone.
   */
  isAnew: boolean
  events: readonly NewsEvent[]
  /** In seconds. */
  tokenExpiresIn: number
}

type NewsEvent = {
  [E in keyof ChatEvents]: { event: E; value: Written<ChatEvents[E]> }
}[keyof ChatEvents]

interface InChannel {
  channel: string
}

interface WrittenPage {
  items: readonly Written<TwilioMessage>[]
  hasEarlier: boolean
  hasLater: boolean
}

/** As JSON has it. */
export type Written<T> = T extends Date
  ? string
  : T extends object
    ? { [K in keyof T]: Written<T[K]> }
    : T
