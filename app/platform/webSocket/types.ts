/** Connections that carry texts both ways. */
export interface WebSockets {
  /** Throws for an address that can't be one; any other failure is told to the listener. */
  open(url: string, protocol: string, listener: SocketListener): Socket
}

/** Hears nothing before `open` has ended. */
export interface SocketListener {
  onOpen(): void
  onMessage(text: string): void
  /** `onClose` follows. */
  onError(message: string): void
  onClose(): void
}

export interface Socket {
  /** What is sent before the connection is open, or after its end, is lost. */
  send(text: string): void
  close(): void
}
