/*
 * Relays TCP connections to the backend through a local port of its own. Going offline destroys
 * the open sockets and turns new ones away, until `setOnline(true)` lets them in again.
 */
import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { pipeline } from 'node:stream/promises'

/** Opens a connection to the backend that can be cut. */
export async function openConnection(backendUrl: string) {
  const { hostname, port } = new URL(backendUrl)
  const sockets = new Set<Socket>()
  let isOnline = true
  const server = createServer(async socket => {
    if (!isOnline) {
      socket.destroy()
      return
    }
    sockets.add(socket)
    // A cut makes the pipeline reject. That is expected here, so it is swallowed and the socket
    // still leaves the set.
    await pipeline(socket, connect(Number(port), hostname), socket).catch(() => {})
    sockets.delete(socket)
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')

  const setOnline = (value: boolean) => {
    isOnline = value
    if (!isOnline) for (const socket of sockets) socket.destroy()
  }
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    setOnline,
    close() {
      setOnline(false)
      server.close()
    },
  }
}
