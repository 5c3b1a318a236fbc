/*
 * Hands the device's push token and incoming messages to the app. How messages arrive is left to
 * `listenToMessages`.
 */
import { addPushTokenListener, getDevicePushTokenAsync } from 'expo-notifications'
import { listenToMessages } from './listenToMessages'
import type { Push } from './types'

export const push = {
  getToken: async () => (await getDevicePushTokenAsync()).data,
  listen({ onToken, onMessage }) {
    addPushTokenListener(({ data }) => onToken(data))
    listenToMessages(onMessage)
  },
} satisfies Push
