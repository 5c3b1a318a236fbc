import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { BackendServer } from 'app/services/backend/mock/BackendServer'

interface Options {
  /** Where the data is kept from one start to the next. */
  folder: string
  /** Any free one when it is 0. */
  port?: number
  host?: string
  reset?: boolean
}

/** Starts the back-end over HTTP. */
export async function listen({ folder, port = 0, host = '127.0.0.1', reset }: Options) {
  const backend = new BackendServer(folder)
  await backend.initialize({ reset })
  const server = createServer((request, response) => {
    respond(backend, request, response).catch(error => response.destroy(error))
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, host, resolve)
  })
  return {
    backend,
    url: `http://${host}:${(server.address() as AddressInfo).port}`,
    /** Cuts the connections that are still open. */
    async close() {
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
    },
  }
}

async function respond(backend: BackendServer, request: IncomingMessage, response: ServerResponse) {
  const { method = '', headers } = request
  const { pathname } = new URL(request.url ?? '', 'http://localhost')
  // The application's own page comes from another port.
  const permissions = {
    'Access-Control-Allow-Origin': '*',
    'Access-Control-Allow-Headers': headers['access-control-request-headers'] ?? '*',
    'Access-Control-Expose-Headers': 'X-Request-ID, Date',
    'Access-Control-Max-Age': '600',
  }
  if (method === 'OPTIONS') {
    response.writeHead(204, permissions).end()
    return
  }
  const answer = await backend.answer({
    method,
    path: pathname,
    headers: new Headers(headers as Record<string, string>),
    body: new Uint8Array(await buffer(request)),
  })
  response.writeHead(answer.status, { ...permissions, ...answer.headers }).end(answer.body)
}
