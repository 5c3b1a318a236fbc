import { createErrorClass } from 'app/core/createErrorClass'
import { nameTable } from 'app/core/nameTable'

const messages = {
  ConnectionFailed: 'The messaging service cannot be reached.',
  /** A retry would fail again. */
  MessageRefused: 'The messaging service does not accept this message.',
  ChannelNotFound: 'The message channel no longer exists.',
  TokenRefused: 'The messaging service does not accept the login.',
}

const codes = nameTable(...(Object.keys(messages) as (keyof typeof messages)[]))

/** An error reported by the chat provider, or a failed connection to it. */
export class ChatError extends createErrorClass(
  'ChatError',
  codes,
  code => messages[code as keyof typeof messages],
  'chat code was not recognized',
) {}
