/** Connections that carry texts in both directions. */
export interface WebSockets {
  /** Throws an error if the address is invalid. Any other failure is reported to the listener. */
  open(url: string, protocol: string, listener: SocketListener): Socket
}

/** Its methods aren't called before `open` has returned. */
export interface SocketListener {
  onOpen(): void
  onMessage(text: string): void
  /** `onClose` follows. */
  onError(message: string): void
  onClose(): void
}

export interface Socket {
  /** Texts are lost if they are sent before the connection is open or after it has closed. */
  send(text: string): void
  close(): void
}
