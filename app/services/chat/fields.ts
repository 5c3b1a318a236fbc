/*
 * Turns unknown values into the chat's own objects, field by field. Simple fields are combined by
 * `object` into channels, members, users and messages, and `eventValues` holds the one to use for
 * each event name. A failure inside `orElse` ends there and a default takes its place, while a
 * failure in an unwrapped field isn't caught here. Dates go through `readTime`, which has its own
 * fallback.
 */
import { parseInstant, toInstant } from 'app/core/time/instant'
import type {
  ChatMessageAttributes,
  TwilioChannel,
  TwilioMember,
  TwilioMessage,
  TwilioUser,
} from 'app/models/messaging/Messaging'
import {
  type Field,
  flag,
  integer,
  object,
  record,
  text,
  texts,
} from 'app/services/backend/selection'
import type { ChatEvents } from './types'

// The values that a chat server sends. The fields that identify an object are required. All others
// count as missing if they are invalid.

export const channel: Field<TwilioChannel> = object({
  sid: text,
  dateCreated: { read: readTime },
  friendlyName: orElse(text, null),
  uniqueName: orElse(text, null),
  isPrivate: orElse(flag, false),
  attributes: orElse(record, null),
  lastConsumedMessageIndex: orElse(integer, null),
})

export const member: Field<TwilioMember> = object({
  sid: text,
  identity: text,
  channel: object({ sid: text }),
  lastConsumedMessageIndex: orElse(integer, null),
})

/**
 * Each name catches its own failure, so one invalid name becomes null without costing the user the
 * other attributes.
 */
const name = orElse(text, null)

export const user: Field<TwilioUser> = object({
  identity: text,
  online: orElse(flag, null),
  attributes: orElse(
    object({ role: name, first_name: name, last_name: name, avatar_id: name }),
    null,
  ),
})

/**
 * An invalid `timestamp` becomes the time of reading, so reading the same value twice can give two
 * different times.
 */
export const messageFields = {
  sid: text,
  index: integer,
  channel: object({ sid: text }),
  author: orElse(text, ''),
  body: orElse(text, ''),
  timestamp: { read: (value: unknown) => readTime(value) ?? new Date() },
  attributes: orElse(record as Field<ChatMessageAttributes>, null),
}

const message: Field<TwilioMessage> = object(messageFields)
const nothing: Field<undefined> = { read: () => undefined }
const updateReasons = orElse(texts, [])

/**
 * The mapped type demands an entry for every key of `ChatEvents`, so a new event doesn't compile
 * until its field is added.
 */
export const eventValues: { readonly [E in keyof ChatEvents]: Field<ChatEvents[E]> } = {
  tokenWillExpire: nothing,
  loginSuccess: nothing,
  loginFailure: nothing,
  tokenUpdateSuccess: nothing,
  tokenUpdateFailure: nothing,
  connectionStateChanged: nothing,
  userSubscribed: user,
  userUpdated: object({ user, updateReasons }),
  channelRemoved: channel,
  channelLeft: channel,
  channelInvited: channel,
  channelJoined: channel,
  channelUpdated: object({ channel, updateReasons }),
  memberJoined: member,
  memberLeft: member,
  memberUpdated: object({ member, updateReasons }),
  messageAdded: message,
  typingStarted: member,
  typingEnded: member,
}

/**
 * Returns the same `otherwise` object after each failure. The empty list of `updateReasons` is
 * therefore shared between events and must not be changed by a reader.
 */
function orElse<T, D>(field: Field<T>, otherwise: D): Field<T | D> {
  return {
    read(value, path) {
      try {
        return field.read(value, path)
      } catch {
        return otherwise
      }
    },
  }
}

/** Reads a date or its ISO 8601 text. Returns null if it is invalid. */
function readTime(value: unknown) {
  try {
    const time = value instanceof Date ? toInstant(value.getTime()) : parseInstant(value as string)
    return new Date(time.epochMilliseconds)
  } catch {
    return null
  }
}
