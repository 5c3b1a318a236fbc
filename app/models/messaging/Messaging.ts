import { toInstant } from 'app/core/time/instant'
import { Model, mapTable, Types } from '../RecordBase'

// The chat data from the provider. The phone only stores messages that were written on it and
// haven't arrived yet.

export class ChatChannel extends Model.createType({
  name: 'ChatChannel',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    createdAt: Types.DATETIME(),
    twilioSid: Types.STR({ serializedName: 'twilio_channel_sid', required: true }),
    friendlyName: Types.STR(),
    uniqueName: Types.STR(),
    isPrivate: Types.BOOL(),
    attributes: Types.OBJECT(),
  },
}) {
  static fromTwilio(channel: TwilioChannel) {
    const { sid, dateCreated, friendlyName, uniqueName, isPrivate, attributes } = channel
    return new ChatChannel({
      createdAt: readDate(dateCreated),
      twilioSid: sid,
      friendlyName,
      uniqueName,
      isPrivate,
      attributes,
    })
  }
}

export class ChatChannelMember extends Model.createType({
  name: 'ChatChannelMember',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    /** For a driver, the backend's ID. */
    identity: Types.STR(),
    role: Types.STR(),
    firstName: Types.STR(),
    lastName: Types.STR(),
    avatarId: Types.STR(),
    twilioSid: Types.STR({ serializedName: 'twilio_member_sid' }),
    userIdentity: Types.STR(),
    chatChannelSid: Types.STR({ serializedName: 'twilio_channel_sid' }),
    /** The newest message that the member has read. */
    lastConsumedMessageIndex: Types.INT(),
    online: Types.TRANSIENT<boolean>(),
  },
}) {
  static fromTwilio(member: TwilioMember, user: TwilioUser) {
    return new ChatChannelMember({
      identity: member.identity,
      ...describePerson(user),
      twilioSid: member.sid,
      userIdentity: user.identity,
      chatChannelSid: member.channel.sid,
      lastConsumedMessageIndex: member.lastConsumedMessageIndex,
      online: user.online === true,
    })
  }
}

export class ChatMessageAuthor extends Model.createType({
  name: 'ChatMessageAuthor',
  snakeCase: true,
  fields: {
    identity: Types.STR(),
    role: Types.STR(),
    firstName: Types.STR(),
    lastName: Types.STR(),
    avatarId: Types.STR(),
  },
}) {
  static fromTwilio(user: TwilioUser) {
    return new ChatMessageAuthor({
      identity: user.identity,
      ...describePerson(user),
      role: user.attributes?.role ?? 'unknown',
    })
  }
}

export class ChatMessage extends mapTable({
  name: 'ChatMessage',
  tableName: 'chatMessage',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    /** For a message written on this phone, the driver whose queue it is in. */
    userId: Types.INT(),
    /** For a message written on this phone, when the driver wrote it. */
    createdAt: Types.DATETIME(),
    /** Null until the message has come back from the provider. */
    twilioSid: Types.STR({ serializedName: 'twilio_message_sid' }),
    /** The message's position in the channel. Null until the provider has the message. */
    index: Types.INT({ columnName: 'messageIndex' }),
    /** Null while the message waits until the driver is in a channel. */
    chatChannelSid: Types.STR({ serializedName: 'twilio_channel_sid' }),
    authorIdentity: Types.STR(),
    /** The installation of the app in which the message was written. */
    appInstallId: Types.STR(),
    text: Types.STR(),
    preformatted: Types.BOOL(),
    /**
     * For a stranded message, the path of a photo that couldn't be submitted with a trip's form.
     * The file is deleted along with the message.
     */
    image: Types.STR(),
    location: Types.STR(),
    attributes: Types.OBJECT<ChatMessageAttributes>(),
    sendStatus: Types.STR<ChatSendStatus>({ serializedName: 'sendStatus' }),
    /**
     * The index of the channel's newest message before the first attempt to send this one, or -1 if
     * there was none. If an attempt succeeded but its response was lost, the message is found after
     * this index.
     */
    triedAfter: Types.INT(),
    sentAt: Types.DATETIME(),
    receivedAt: Types.DATETIME(),
  },
}) {
  static fromTwilio({ sid, index, channel, author, body, timestamp, attributes }: TwilioMessage) {
    return new ChatMessage({
      twilioSid: sid,
      index,
      chatChannelSid: channel.sid,
      authorIdentity: author,
      appInstallId: attributes?.app_install_id,
      text: body,
      preformatted: attributes?.format === 'pre',
      attributes,
      sendStatus: 'sent',
      sentAt: readDate(timestamp),
    })
  }
}

/**
 * - "failed": The message is waiting for a retry.
 * - "refused": The provider rejected the message. It isn't retried, but stays in its channel until
 *   the driver sends it again.
 * - "stranded": Its channel is gone. A message without a channel is a form whose trip is gone.
 */
export type ChatSendStatus = 'unsent' | 'sending' | 'failed' | 'refused' | 'stranded' | 'sent'

/** Data that is sent along with a message. */
export interface ChatMessageAttributes {
  /** A random ID, to recognize a message that was sent twice. */
  message_id?: string
  app_install_id?: string | null
  /** "pre" for preformatted text, which is shown in a monospaced font. */
  format?: string
  /** The trip that a completed form belongs to. */
  workflow_id?: string | null
  workflow_event_hash?: string
  workflow_event_type?: string
}

// The provider's objects, with only the properties that the app reads.

export interface TwilioChannel {
  sid: string
  dateCreated?: Date | null
  friendlyName?: string | null
  uniqueName?: string | null
  isPrivate?: boolean
  attributes?: Record<string, unknown> | null
  /** The newest message that the driver has read. */
  lastConsumedMessageIndex?: number | null
}

export interface TwilioMember {
  sid: string
  identity: string
  channel: { sid: string }
  lastConsumedMessageIndex?: number | null
}

export interface TwilioUser {
  identity: string
  online?: boolean | null
  attributes?: {
    role?: string | null
    first_name?: string | null
    last_name?: string | null
    avatar_id?: string | null
  } | null
}

export interface TwilioMessage {
  sid: string
  index: number
  channel: { sid: string }
  author: string
  body: string
  timestamp: Date
  attributes?: ChatMessageAttributes | null
}

export function describePerson({ attributes }: TwilioUser) {
  return {
    role: attributes ? (attributes.role ?? null) : 'driver',
    firstName: attributes?.first_name ?? null,
    lastName: attributes?.last_name ?? null,
    avatarId: attributes?.avatar_id ?? null,
  }
}

function readDate(date: Date | null | undefined) {
  return date && toInstant(date.getTime())
}
