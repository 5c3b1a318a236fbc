import { AsyncLocalStorage } from 'node:async_hooks'
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { PtModule } from 'simulation/truck/PtModule'
import { Simulator } from 'simulation/truck/Simulator'
import { WebSocketServer } from 'ws'

interface Options {
  modules: readonly PtModule[]
  /** 0 means any free port. */
  port?: number
  host?: string
}

/** Lets phones reach simulated modules over the network. */
export async function listen({ modules, port = 0, host = '127.0.0.1' }: Options) {
  const simulator = new Simulator(modules)
  const server = new WebSocketServer({ port, host })
  // The events of a socket have no async context, but the modules need the caller's clock.
  const asCaller = AsyncLocalStorage.snapshot()
  server.on('connection', socket => {
    const phone = simulator.accept(socket.protocol, {
      send: text => socket.send(text),
      close: () => socket.close(),
    })
    socket.on('message', data => asCaller(phone.onMessage, data.toString()))
    socket.on('close', () => asCaller(phone.onClose))
    // The end of the connection follows.
    socket.on('error', () => {})
  })
  await once(server, 'listening')
  return {
    port: (server.address() as AddressInfo).port,
    /** Closes the server and all open connections. */
    async close() {
      for (const socket of server.clients) socket.terminate()
      await new Promise(resolve => server.close(resolve))
    },
  }
}
