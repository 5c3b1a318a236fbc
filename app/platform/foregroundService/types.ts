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

/** Keeps the application running in the background, which Android allows only with a notice. */
export interface ForegroundService {
  /** Does nothing on systems without notification channels. */
  createChannel(channel: NotificationChannel): Promise<void>
  start(notification: ServiceNotification): Promise<void>
  stop(): Promise<void>
}
