export interface NotificationChannel {
  id: string
  name: string
}

export interface ServiceNotification {
  channelId: string | null
  id: number
  icon: string
  title: string
  text: string
}

/**
 * Keeps the app running in the background, which Android only allows with a visible notification.
 */
export interface ForegroundService {
  /** Does nothing on systems without notification channels. */
  createChannel(channel: NotificationChannel): Promise<void>
  start(notification: ServiceNotification): Promise<void>
  stop(): Promise<void>
}
