import type {
  ChatMessageAttributes,
  TwilioChannel,
  TwilioMember,
  TwilioMessage,
  TwilioUser,
} from 'app/models/messaging/Messaging'
import type { ChatEvents, MessageRange } from '../types'

// The protocol of the backend's own chat. Each operation is a POST to `/v1/chat/<operation>`, with
// JSON in both directions and the header `Authorization: Bearer <token>`. Times are ISO 8601 text.
//
// If a request is rejected with one of these statuses, a retry would be rejected, too:
//   401 the token is unknown or has expired
//   404 the channel is gone or isn't the caller's, or there is no such user
//   413 the text and attributes of a message are larger than `MESSAGE_LIMIT`
//   422 the input is invalid, for example a message without text
// After any other failure, the same request may be sent again.

/** All tokens for this chat start with this. */
export const TOKEN_PREFIX = 'korvanta-chat:'

/** How long a request for news is held open if there are none, in milliseconds. */
export const HOLDING_TIME = 25_000

/** The limit for a message's text and the JSON of its attributes together, in bytes of UTF-8. */
export const MESSAGE_LIMIT = 32_000

/** How long a typing indicator lasts unless it is repeated, in milliseconds. */
export const TYPING_TIME = 5000

export interface ChatOperations {
  /**
   * Returns the news after the cursor. With `mayBeHeld`, the request waits until there are some.
   * Otherwise, it is answered at once, which also proves that the connection and the token work.
   */
  news: [input: { cursor: string | null; mayBeHeld: boolean }, output: News]
  join: [input: InChannel, output: object]
  channel: [input: InChannel, output: Written<TwilioChannel>]
  members: [input: InChannel, output: { members: { member: TwilioMember; user: TwilioUser }[] }]
  user: [input: { identity: string }, output: TwilioUser]
  messages: [input: InChannel & MessageRange, output: WrittenPage]
  /** A message whose `message_id` has arrived before isn't stored again. Its index is returned. */
  send: [
    input: InChannel & { text: string; attributes: ChatMessageAttributes },
    output: { index: number },
  ]
  type: [input: InChannel & { isTyping: boolean }, output: object]
  /** "all" marks everything up to the newest message. */
  read: [input: InChannel & { index: number | null | 'all' }, output: object]
}

export interface News {
  cursor: string
  /**
   * True if there was no cursor, or if it was too old. The events then have a "channelJoined" for
   * each channel, and all other channels are gone.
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

/** The type of a value in JSON, where dates are text. */
export type Written<T> = T extends Date
  ? string
  : T extends object
    ? { [K in keyof T]: Written<T[K]> }
    : T
