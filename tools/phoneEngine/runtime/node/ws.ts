/**
 * Can be imported, but throws as soon as a socket is made. From this message, readResults
 * concludes that a test needs "a socket" instead of counting a failure.
 */
export class WebSocket {
  constructor() {
    throw new Error('needs a socket')
  }
}
export class WebSocketServer extends WebSocket {}
