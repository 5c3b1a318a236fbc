import * as Notifications from 'expo-notifications'
import BackgroundService from 'react-native-background-actions'
import type { ForegroundService } from './types'

export const foregroundService = {
  async createChannel({ id, name }) {
    const importance = Notifications.AndroidImportance.DEFAULT
    await Notifications.setNotificationChannelAsync(id, { name, importance, enableVibrate: false })
  },
  start: ({ title, text, icon }) =>
    // In the background, Android stops all timers unless such a task is running, so this one never
    // ends.
    BackgroundService.start(() => new Promise(() => {}), {
      taskName: 'foregroundService',
      taskTitle: title,
      taskDesc: text,
      taskIcon: { name: icon, type: 'drawable' },
      foregroundServiceType: ['connectedDevice'],
    }),
  stop: () => BackgroundService.stop(),
} satisfies ForegroundService
