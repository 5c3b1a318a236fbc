export interface PushMessage {
  messageId: string | null
  /** Seconds since the epoch. */
  sentTime: number | null
  data: Record<string, unknown> | null
}

export interface PushListeners {
  /** Called when the phone gets a new token. The old one is invalid from then on. */
  onToken(token: string): void
  onMessage(message: PushMessage): void
}

export interface Push {
  /**
   * Returns the token with which the backend reaches this phone. Null if there are no push
   * messages.
   */
  getToken(): Promise<string | null>
  /** Adds listeners, which can't be removed. */
  listen(listeners: PushListeners): void
}
