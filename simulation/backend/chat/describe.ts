/*
 * Translates database rows into the Twilio shapes that phones expect, without changing or looking
 * up anything.
 */
import type { TwilioChannel, TwilioMember, TwilioMessage } from 'app/models/messaging/Messaging'
import type { Written } from 'app/services/chat/backend/protocol'
import type { ChannelMemberRow, ChannelRow, ChatMessageRow } from '../tables'

/** Describes the channel as this member sees it. */
export const describeChannel = (
  { id, created_at, name, unique_name, members }: ChannelRow,
  identity: string,
): Written<TwilioChannel> => ({
  sid: id,
  dateCreated: created_at,
  friendlyName: name,
  uniqueName: unique_name,
  isPrivate: true,
  attributes: {},
  lastConsumedMessageIndex:
    members.find(member => member.identity === identity)?.read_index ?? null,
})

/**
 * Refers to the channel by its ID alone. The read position is this member's own, whoever receives
 * the description.
 */
export const describeMember = (
  channel: ChannelRow,
  { id, identity, read_index }: ChannelMemberRow,
): Written<TwilioMember> => ({
  sid: id,
  identity,
  channel: { sid: channel.id },
  lastConsumedMessageIndex: read_index,
})

/**
 * The index is what read positions and page limits refer to, while `sid` identifies the message
 * itself.
 */
export const describeMessage = (message: ChatMessageRow): Written<TwilioMessage> => ({
  sid: message.id,
  index: message.index,
  channel: { sid: message.channel_id },
  author: message.author,
  body: message.text,
  timestamp: message.sent_at,
  attributes: message.attributes,
})
