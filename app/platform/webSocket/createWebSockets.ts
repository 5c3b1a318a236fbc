import type { WebSockets } from './types'

/**
 * Creates the part that is the same on all platforms. Each platform has its own class for a
 * connection.
 */
export const createWebSockets = (Connection: typeof WebSocket): WebSockets => ({
  open(url, protocol, { onOpen, onMessage, onError, onClose }) {
    const connection = new Connection(url, protocol)
    connection.onopen = onOpen
    connection.onmessage = ({ data }) => onMessage(String(data))
    // Browsers don't report what went wrong.
    connection.onerror = event =>
      onError('message' in event ? String(event.message) : 'the connection failed')
    connection.onclose = onClose
    return {
      send(text) {
        if (connection.readyState === Connection.OPEN) connection.send(text)
      },
      close: () => connection.close(),
    }
  },
})
