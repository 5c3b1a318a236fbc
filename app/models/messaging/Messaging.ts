import { toInstant } from 'app/core/time/instant'
import { Model, mapTable, Types } from '../RecordBase'

// The chat as its provider reports it. Of it the phone stores only the messages written here that
// have not arrived yet.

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
    /** Of a driver, the back-end id. */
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
    /** The driver whose queue it is in, for a message of this phone. */
    userId: Types.INT(),
    /** When it was written, for a message of this phone. */
    createdAt: Types.DATETIME(),
    /** Absent until the message has come back from the provider. */
    twilioSid: Types.STR({ serializedName: 'twilio_message_sid' }),
    /** Its place in the channel; absent until the provider has the message. */
    index: Types.INT({ columnName: 'messageIndex' }),
    /** Absent while a message for the driver's first channel waits for one. */
    chatChannelSid: Types.STR({ serializedName: 'twilio_channel_sid' }),
    authorIdentity: Types.STR(),
    /** Where it was written. */
    appInstallId: Types.STR(),
    text: Types.STR(),
    preformatted: Types.BOOL(),
    /** The photo that a trip's form went without, when it is stranded; the file is the message's own. */
    image: Types.STR(),
    location: Types.STR(),
    attributes: Types.OBJECT<ChatMessageAttributes>(),
    sendStatus: Types.STR<ChatSendStatus>({ serializedName: 'sendStatus' }),
    /**
     * The newest message that its channel had before the first try, -1 for none. If the provider has
     * the message although no answer came, it stands after that one.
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
 * A failed message waits to be tried again. One that was refused has left the queue; it stays in its
 * channel until the driver sends it again. The channel of a stranded one is gone; one without a channel
 * is a form whose trip is gone.
 */
export type ChatSendStatus = 'unsent' | 'sending' | 'failed' | 'refused' | 'stranded' | 'sent'

/** What travels with a message. */
export interface ChatMessageAttributes {
  /** Random: by it a message that was sent twice is known. */
  message_id?: string
  app_install_id?: string | null
  /** "pre" for a text that is to be shown as it is. */
  format?: string
  /** The trip that a completed form belongs to. */
  workflow_id?: string | null
  workflow_event_hash?: string
  workflow_event_type?: string
}

// The provider's objects, as far as they are read.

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
