import type { Conversation, JSONValue, Message, Participant, User } from '@twilio/conversations'
import type {
  TwilioChannel,
  TwilioMember,
  TwilioMessage,
  TwilioUser,
} from 'app/models/messaging/Messaging'

export function toChannel(conversation: Conversation): TwilioChannel {
  const { sid, dateCreated, friendlyName, uniqueName, attributes, lastReadMessageIndex } =
    conversation
  return {
    sid,
    dateCreated,
    friendlyName,
    uniqueName,
    attributes: toFields(attributes),
    lastConsumedMessageIndex: lastReadMessageIndex,
  }
}

/** Returns null for people who take part by text message or email, as they have no identity. */
export function toMember(participant: Participant): TwilioMember | null {
  const { sid, identity, conversation, lastReadMessageIndex } = participant
  if (!identity) return null
  return {
    sid,
    identity,
    channel: { sid: conversation.sid },
    lastConsumedMessageIndex: lastReadMessageIndex,
  }
}

export function toUser({ identity, isOnline, attributes }: User): TwilioUser {
  return { identity, online: isOnline, attributes: toFields(attributes) }
}

export function toMessage(message: Message): TwilioMessage {
  const { sid, index, conversation, author, body, dateCreated, attributes } = message
  return {
    sid,
    index,
    channel: { sid: conversation.sid },
    author: author ?? '',
    body: body ?? '',
    timestamp: dateCreated ?? new Date(),
    attributes: toFields(attributes),
  }
}

/** Converts the reasons of an update to the names that the chat uses. */
export function toReasons(reasons: readonly string[]) {
  return reasons.map(reason => reasonNames.get(reason) ?? reason)
}

const reasonNames = new Map([
  ['lastReadMessageIndex', 'lastConsumedMessageIndex'],
  ['reachabilityOnline', 'online'],
])

/** Returns null if the attributes aren't an object, because they can be any JSON. */
function toFields(attributes: JSONValue) {
  const hasFields = typeof attributes === 'object' && !Array.isArray(attributes)
  return hasFields ? attributes : null
}
