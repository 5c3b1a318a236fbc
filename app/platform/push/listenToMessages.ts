import { registerTaskAsync } from 'expo-notifications'
import { defineTask } from 'expo-task-manager'
import type { PushMessage } from './types'

const task = 'messages'

interface FirebaseMessage {
  messageId: string | null
  /** Milliseconds since the epoch. */
  sentTime: number
  data: Record<string, unknown>
}

/**
 * Receives messages with a task, because Android's listeners miss those that arrive in the
 * background.
 */
export function listenToMessages(onMessage: (message: PushMessage) => void) {
  defineTask<FirebaseMessage>(task, async ({ data: { messageId, sentTime, data } }) => {
    onMessage({ messageId, sentTime: sentTime / 1000, data })
  })
  registerTaskAsync(task).catch(() => {})
}
