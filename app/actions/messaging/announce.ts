import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChatMessage, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import { MessagingTtsOptions } from 'app/models/messaging/messagingConstants'
import { getFullName } from 'app/models/profile/User'
import { endOfTurns, sayMessage, stopMessage } from 'app/services/voice'
import type { AsyncAction } from 'app/types'
import { playNotificationSound } from './notificationMethod'

const logger = getLogger('app.actions.messaging')

interface Session {
  /** The latest message that was read aloud. Undefined if that didn't include the author's name. */
  lastSaid?: { authorIdentity: string | null; time: Temporal.Instant }
}

let lastAnnouncement = Promise.resolve()
/** Replaced to drop all waiting announcements. */
let session: Session = {}

/**
 * Announces a message from someone else, in the way that the driver has chosen. Messages are
 * announced one after the other. Resolves when this one has been announced, and never rejects.
 */
export const announceMessage =
  (author: ChatMessageAuthor | null, message: ChatMessage): AsyncAction =>
  async ({ dispatch }) => {
    const current = session
    lastAnnouncement = lastAnnouncement.then(async () => {
      if (current === session) await dispatch(announce(current, author, message))
    })
    await lastAnnouncement
  }

/** Stops the current announcement, and drops all waiting ones. */
export function stopAnnouncements() {
  session = {}
  stopMessage()
}

const announce =
  (current: Session, author: ChatMessageAuthor | null, message: ChatMessage): AsyncAction =>
  async ({ getState }) => {
    const { ttsOption, isTtsReady, isNotificationSoundReady } = getState().messages
    if (ttsOption === MessagingTtsOptions.SPEECH && isTtsReady) {
      await sayText(current, author, message)
    } else if (ttsOption === MessagingTtsOptions.CHIME && isNotificationSoundReady) {
      await endOfTurns()
      await playNotificationSound()
    }
  }

async function sayText(current: Session, author: ChatMessageAuthor | null, message: ChatMessage) {
  const { authorIdentity, preformatted } = message
  const time = Temporal.Now.instant()
  const { lastSaid } = current
  const isKnown =
    lastSaid?.authorIdentity === authorIdentity &&
    time.since(lastSaid.time).total('minutes') < minutesRemembered + 1
  try {
    await sayMessage(getWords(author, message, isKnown))
    current.lastSaid = preformatted ? undefined : { authorIdentity, time }
  } catch (error) {
    logger.debug(`Text to speech speak error: ${describeError(error)}`)
  }
}

/** For this many minutes, further messages by the same author are read without the name. */
const minutesRemembered = 15

function getWords(author: ChatMessageAuthor | null, message: ChatMessage, isKnown: boolean) {
  if (message.preformatted) return 'You have received a message from your fleet.'
  if (isKnown) return message.text!
  const name = author && getFullName(author)
  return name ? `${name} says: ${message.text}` : `New message: ${message.text}`
}
