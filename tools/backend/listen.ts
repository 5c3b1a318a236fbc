/*
 * Puts one BackendServer behind a Node HTTP port. The path of a request decides its way:
 * `/office/` and a word calls that method of the backend's office, `/notices` opens a stream of
 * events, and other paths are translated into a call of `backend.answer`, whose result is written
 * back with the CORS headers. The backend is initialized before the port opens, so requests don't
 * meet it half ready.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer, json } from 'node:stream/consumers'
import { BackendServer } from 'simulation/backend/BackendServer'

interface Options {
  /** Where the data is kept between starts. */
  folder: string
  /** 0 means any free port. */
  port?: number
  host?: string
  reset?: boolean
}

/** Serves the backend over HTTP. */
export async function listen({ folder, port = 0, host = '127.0.0.1', reset }: Options) {
  const backend = new BackendServer(folder)
  await backend.initialize({ reset })
  const server = createServer((request, response) => {
    // A failure in any of the handlers ends here and becomes a 400 with its message. Once the
    // headers are out the status can't change, so the connection is cut instead and the client
    // notices that the answer is incomplete.
    respond(backend, request, response).catch(error => {
      if (response.headersSent) response.destroy()
      else response.writeHead(400).end(`${error.message}\n`)
    })
  })
  // A port that is taken rejects the promise instead of raising an unhandled event. The address
  // below is known only after listening has begun, which matters when `port` is 0.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, host, resolve)
  })
  return {
    backend,
    url: `http://${host}:${(server.address() as AddressInfo).port}`,
    /** Closes the server and all open connections. */
    async close() {
      const closed = new Promise(resolve => server.close(resolve))
      // `close` waits for open connections, and a stream of notices would keep it waiting, so they
      // are cut before `closed` is awaited.
      server.closeAllConnections()
      await closed
    },
  }
}

async function respond(backend: BackendServer, request: IncomingMessage, response: ServerResponse) {
  const { pathname } = new URL(request.url ?? '', 'http://localhost')
  const [, action] = /^\/office\/(\w+)$/.exec(pathname) ?? []
  if (action) return actAsOffice(backend, action, request, response)
  if (pathname === '/notices') return sendNotices(backend, response)

  const { method = '', headers } = request
  // The app's page comes from another port, so the browser asks for these.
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
  const gone = new AbortController()
  response.on('close', () => gone.abort())
  const answer = await backend.answer({
    method,
    path: pathname,
    headers: new Headers(headers as Record<string, string>),
    body: new Uint8Array(await buffer(request)),
    signal: gone.signal,
  })
  response.writeHead(answer.status, { ...permissions, ...answer.headers }).end(answer.body)
}

/** Lets a developer do what the carrier's staff does. Pages in the browser may not. */
async function actAsOffice(
  { office }: BackendServer,
  action: string,
  request: IncomingMessage,
  response: ServerResponse,
) {
  const perform = Reflect.get(office, action)
  if (request.headers.origin || typeof perform !== 'function') {
    response.writeHead(404).end()
    return
  }
  // The body must be JSON: an empty one makes `json` reject, which gives a 400. An action without
  // a result answers `{}`.
  const result = await perform.call(office, await json(request))
  response
    .writeHead(200, { 'Content-Type': 'application/json' })
    .end(`${JSON.stringify(result ?? {})}\n`)
}

/** Streams the notices that are pushed to phones. */
function sendNotices(backend: BackendServer, response: ServerResponse) {
  const send = (notice: object) => response.write(`data: ${JSON.stringify(notice)}\n\n`)
  // Without the flush a client would wait for the first notice before it sees that the stream is
  // open.
  response.writeHead(200, { 'Content-Type': 'text/event-stream' }).flushHeaders()
  backend.addListener('notice', send)
  response.on('close', () => backend.removeListener('notice', send))
}
