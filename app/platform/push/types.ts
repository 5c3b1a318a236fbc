export interface PushMessage {
  messageId: string | null
  /** Seconds since the epoch. */
  sentTime: number | null
  data: Record<string, unknown> | null
}

export interface PushListeners {
  /** The phone got a new token; the old one is void. */
  onToken(token: string): void
  onMessage(message: PushMessage): void
}

export interface Push {
  /** With it the back-end reaches this phone. Null where there are no push messages at all. */
  getToken(): Promise<string | null>
  /** For good. */
  listen(listeners: PushListeners): void
}
