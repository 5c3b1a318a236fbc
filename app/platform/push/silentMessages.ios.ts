import { registerTaskAsync } from 'expo-notifications'
import { defineTask } from 'expo-task-manager'
import type { listenToSilentMessages as Listen } from './silentMessages'

const task = 'silentMessages'

/** What shows no notice to the driver, such as news of changed logs, reaches only such a task. */
export const listenToSilentMessages: typeof Listen = onMessage => {
  defineTask<{ data: Record<string, unknown> }>(task, async ({ data: { data } }) => {
    const { 'gcm.message_id': id } = data
    onMessage({ messageId: typeof id === 'string' ? id : null, sentTime: null, data })
  })
  registerTaskAsync(task).catch(() => {})
}
