import { dateAt } from 'app/core/time/days'
import { formatPattern } from 'app/core/time/pattern'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import type { ChatMessage, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import { getRecipientsString } from './people'

/** The people who write and read the messages. */
export interface Company extends Pick<ChannelEntry, 'authors' | 'channelMembers'> {
  /** The identity of the reader, who is usually the driver. */
  ownIdentity: string | null
  timezone: string
}

export interface ShownMessage {
  message: ChatMessage
  author: ChatMessageAuthor | undefined
  isOwn: boolean
  /** The date, if this is the first message of a day. */
  day: string | null
  /** True if the previous message is by the same person. */
  isContinued: boolean
  /** Who has seen the message, if the driver wrote it. */
  seenBy: string | null
}

/** Returns what a message's row shows. The values stay the same while the row looks the same. */
export function describeMessage(
  oldestFirst: readonly ChatMessage[],
  position: number,
  company: Company,
): ShownMessage {
  const message = oldestFirst[position]
  const previous: ChatMessage | undefined = oldestFirst[position - 1]
  const { authorIdentity } = message
  const date = getDate(message, company.timezone)
  const isNewDay = date !== (previous ? getDate(previous, company.timezone) : null)
  return {
    message,
    author: company.authors.find(({ identity }) => identity === authorIdentity),
    isOwn: authorIdentity === company.ownIdentity,
    day: date && isNewDay ? formatDay(date) : null,
    isContinued: previous?.authorIdentity === authorIdentity,
    seenBy: getRecipientsString(findReaders(message, company)),
  }
}

/** Returns when the message was written. Messages from elsewhere only have the service's time. */
export const getMessageTime = ({ createdAt, sentAt }: Pick<ChatMessage, 'createdAt' | 'sentAt'>) =>
  createdAt ?? sentAt

/** Returns true if the message is from the carrier's system, not from a person. */
export const isSystemMessage = ({ authorIdentity }: Pick<ChatMessage, 'authorIdentity'>) =>
  authorIdentity?.toLowerCase() === 'system'

/**
 * Returns a unique key for the message. If it was written on this phone, the key stays the same
 * once the service has the message. Only such messages have a `createdAt`. The `message_id` of
 * others may occur twice.
 */
export const getMessageKey = ({ createdAt, attributes, twilioSid }: ChatMessage) =>
  String((createdAt && attributes?.message_id) ?? twilioSid)

function findReaders(message: ChatMessage, { channelMembers, ownIdentity }: Company) {
  const { authorIdentity, index } = message
  if (authorIdentity !== ownIdentity || index === null) return []
  return channelMembers.filter(
    ({ identity, lastConsumedMessageIndex: readIndex }) =>
      identity !== ownIdentity && readIndex !== null && readIndex >= index,
  )
}

function getDate(message: ChatMessage, timezone: string) {
  const time = getMessageTime(message)
  return time && dateAt(time, '00:00', timezone)
}

const formatDay = (date: string) =>
  formatPattern(Temporal.PlainDateTime.from(date), 'MMM DD, YYYY').toUpperCase()
