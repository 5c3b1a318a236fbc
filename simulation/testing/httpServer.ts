/*
 * Lets a test talk to a backend client over real HTTP on the local machine. The server reads each
 * request to its end, adds it to `requests` and then calls the current `test.handle`, so a test
 * can swap the handler at any time. `requests` is emptied before each test, but a handler stays
 * until it is replaced.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { SystemInfo } from 'app/core/SystemInfo'
import { files } from 'app/platform/files'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { afterAll, beforeEach } from 'vitest'

interface ReceivedRequest extends Pick<IncomingMessage, 'method' | 'url' | 'headers'> {
  /** The body as it was sent. */
  body: Buffer
}

type Handler = (request: ReceivedRequest, response: ServerResponse) => void

/** Starts a backend for one test file, with a client. `handle` answers the requests. */
export async function startBackend() {
  const requests: ReceivedRequest[] = []
  const server = createServer(async (request, response) => {
    const { method, url, headers } = request
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk)
    const received = { method, url, headers, body: Buffer.concat(chunks) }
    requests.push(received)
    test.handle(received, response)
  })
  // Port 0 makes the system choose a free port. It is known only once the server listens.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  await SystemInfo.initialize()
  await files.createFolder(files.temporary)

  const apiUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const backend = createHttpBackend({ apiUrl, operationsPerSecond: Number.POSITIVE_INFINITY })
  await backend.initialize()

  const test = {
    apiUrl,
    backend,
    requests,
    handle: ((_, response) => response.end()) as Handler,
    answer(data: unknown, headers = {}) {
      test.handle = (_, response) =>
        response
          .writeHead(200, { 'Content-Type': 'application/json', ...headers })
          .end(JSON.stringify(data))
    },
  }
  beforeEach(() => {
    // Emptying the array in place keeps `test.requests` pointing at it.
    requests.length = 0
  })
  afterAll(() => {
    // Ends connections whose answer is still pending, which `close` would wait for.
    server.closeAllConnections()
    server.close()
  })
  return test
}
