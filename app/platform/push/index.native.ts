import * as Notifications from 'expo-notifications'
import { listenToSilentMessages } from './silentMessages'
import type { Push, PushMessage } from './types'

export const push = {
  getToken: async () => (await Notifications.getDevicePushTokenAsync()).data,
  listen({ onToken, onMessage }) {
    Notifications.addPushTokenListener(({ data }) => onToken(data))
    Notifications.addNotificationReceivedListener(notification => {
      const message = toMessage(notification)
      if (message) onMessage(message)
    })
    listenToSilentMessages(onMessage)
  },
} satisfies Push

function toMessage({ date, request }: Notifications.Notification): PushMessage | undefined {
  const { trigger, identifier } = request
  if (!trigger || !('type' in trigger) || trigger.type !== 'push') return undefined
  const { remoteMessage, payload = null } = trigger
  if (!remoteMessage) return { messageId: identifier, sentTime: date, data: payload }
  const { messageId, sentTime, data } = remoteMessage
  return { messageId, sentTime: sentTime / 1000, data }
}
