import { dateAt } from 'app/core/time/days'
import { formatPattern } from 'app/core/time/pattern'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import type { ChatMessage, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import { getRecipientsString } from './people'

/** Those whom the messages are by and for. */
export interface Company extends Pick<ChannelEntry, 'authors' | 'channelMembers'> {
  /** The driver's identity. */
  ownIdentity: string | null
  timezone: string
}

export interface ShownMessage {
  message: ChatMessage
  author: ChatMessageAuthor | undefined
  isOwn: boolean
  /** The date, above the first message of a day. */
  day: string | null
  /** The message before is by the same person. */
  isContinued: boolean
  /** Who has seen a message of the driver. */
  seenBy: string | null
}

/** What the row of a message shows: values that stay the same while the row looks the same. */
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

/** A message from elsewhere has only the time of the service. */
export const getMessageTime = ({ createdAt, sentAt }: Pick<ChatMessage, 'createdAt' | 'sentAt'>) =>
  createdAt ?? sentAt

/** Written by the carrier's system and not by a person. */
export const isSystemMessage = ({ authorIdentity }: Pick<ChatMessage, 'authorIdentity'>) =>
  authorIdentity?.toLowerCase() === 'system'

/**
 * Of a message that was written here, the same before and after the service has it. Only those have a
 * `createdAt`; an id that others give a message may come twice.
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
