import { ChatError } from 'app/models/ChatError'

/** Converts a provider's error. Without an HTTP status, it is a problem with the connection. */
export function toChatError(error: unknown) {
  const status = getStatus(error)
  if (status === 404 || status === 410) return new ChatError(ChatError.ChannelNotFound)
  const isFinal = status >= 400 && status < 500 && !passing.includes(status)
  return new ChatError(isFinal ? ChatError.MessageRefused : ChatError.ConnectionFailed)
}

/** A retry may succeed after an expired token, a timeout, a conflict or too many requests. */
const passing = [401, 408, 409, 425, 429]

function getStatus(error: unknown) {
  const hasStatus = typeof error === 'object' && error !== null && 'status' in error
  return hasStatus && typeof error.status === 'number' ? error.status : 0
}
