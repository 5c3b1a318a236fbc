/*
 * Translates a `fetch` call into a request object for the server, and the server's answer back
 * into the parts of a `Response` that are provided here. The body is read completely before the
 * server is asked. An abort rejects the returned promise, even if the server hasn't finished.
 */
import { createDeferred } from 'app/core/async/Deferred'
import type { BackendServer } from './BackendServer'

/** Sends a request to an embedded server, just as `fetch` sends one over the network. */
export async function fetchFrom(
  server: BackendServer,
  path: string,
  { method = 'GET', headers, body, signal }: RequestInit,
): Promise<Response> {
  const request = {
    method,
    path,
    headers: new Headers(headers),
    body: await readBody(body),
    signal: signal ?? undefined,
  }
  const cut = createDeferred<never>()
  const end = () => cut.reject(new Error('the connection was cut'))
  // A signal that was aborted earlier doesn't fire the event again, so it has to be checked as
  // well.
  if (signal?.aborted) end()
  signal?.addEventListener('abort', end)
  const answer = await Promise.race([server.answer(request), cut.promise])
  // This isn't a real `Response`, because the one on phones has no stream.
  return {
    status: answer.status,
    headers: new Headers(answer.headers),
    body: openStream(answer.body),
  } as Response
}

async function readBody(body: RequestInit['body']) {
  if (!body) return new Uint8Array()
  if (typeof body === 'string') return new TextEncoder().encode(body)
  if (body instanceof Blob) return new Uint8Array(await body.arrayBuffer())
  // What remains is taken to be a stream, which is read to its end.
  const chunks: Uint8Array[] = []
  const reader = (body as ReadableStream<Uint8Array>).getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    chunks.push(part.value)
  }
  return join(chunks)
}

function join(chunks: readonly Uint8Array[]) {
  // Chunks of 3 and 2 bytes give an array of 5, filled from places 0 and 3.
  const all = new Uint8Array(chunks.reduce((size, chunk) => size + chunk.length, 0))
  let place = 0
  for (const chunk of chunks) {
    all.set(chunk, place)
    place += chunk.length
  }
  return all
}

const openStream = (bytes: Uint8Array<ArrayBuffer>) =>
  new ReadableStream<Uint8Array<ArrayBuffer>>({
    start(controller) {
      controller.enqueue(bytes)
      controller.close()
    },
  })
