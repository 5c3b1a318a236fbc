import * as Location from 'expo-location'
import * as Notifications from 'expo-notifications'
import * as TaskManager from 'expo-task-manager'
import type { ForegroundService } from './types'

// The only such service at hand is that of the positioning. Nobody needs the positions it brings.
const taskName = 'foregroundService'
TaskManager.defineTask(taskName, async () => {})

export const foregroundService = {
  async createChannel({ id, name }) {
    const importance = Notifications.AndroidImportance.DEFAULT
    await Notifications.setNotificationChannelAsync(id, { name, importance, enableVibrate: false })
  },
  start: ({ title, text }) =>
    Location.startLocationUpdatesAsync(taskName, {
      accuracy: Location.Accuracy.Lowest,
      foregroundService: { notificationTitle: title, notificationBody: text },
    }),
  stop: () => Location.stopLocationUpdatesAsync(taskName),
} satisfies ForegroundService
