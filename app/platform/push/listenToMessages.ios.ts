/*
 * Passes on push messages from two sources, a listener for notifications and a task for silent
 * messages. Both are converted to a `PushMessage` before `onMessage` sees them.
 */
import {
  addNotificationReceivedListener,
  type Notification,
  registerTaskAsync,
} from 'expo-notifications'
import { defineTask } from 'expo-task-manager'
import type { listenToMessages as Listen } from './listenToMessages'
import type { PushMessage } from './types'

const task = 'silentMessages'

export const listenToMessages: typeof Listen = onMessage => {
  addNotificationReceivedListener(notification => {
    const message = toMessage(notification)
    if (message) onMessage(message)
  })
  // Messages that show no notification, for example about changed logs, only reach such a task.
  defineTask<{ data: Record<string, unknown> }>(task, async ({ data: { data } }) => {
    // The id becomes null unless it is a string.
    const { 'gcm.message_id': id } = data
    onMessage({ messageId: typeof id === 'string' ? id : null, sentTime: null, data })
  })
  // A failed registration is ignored, so the listener above keeps working without the task.
  registerTaskAsync(task).catch(() => {})
}

function toMessage({ date, request }: Notification): PushMessage | undefined {
  const { trigger, identifier } = request
  // Notifications without a trigger, or with another type such as a local timer, are skipped.
  if (!trigger || !('type' in trigger) || trigger.type !== 'push') return undefined
  return { messageId: identifier, sentTime: date, data: trigger.payload ?? null }
}
