import type { WebSockets } from './types'

/** The same for all platforms, each of which has its own class for a connection. */
export const createWebSockets = (Connection: typeof WebSocket): WebSockets => ({
  open(url, protocol, { onOpen, onMessage, onError, onClose }) {
    const connection = new Connection(url, protocol)
    connection.onopen = onOpen
    connection.onmessage = ({ data }) => onMessage(String(data))
    // Browsers don't tell what went wrong.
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
