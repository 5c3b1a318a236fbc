/*
 * Opens a local HTTP server that forwards requests to the target and disturbs some of them on
 * purpose. Each request draws a fate from the list for the current quality, which the caller can
 * change at any time. The counts are updated while the server runs and show how often each fate
 * was drawn.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Random } from 'simulation/testing/random'

/** What becomes of a request on its way to the back-end and back. */
const fates = {
  good: ['arrives'],
  bad: ['arrives', 'arrives', 'isLost', 'losesAnswer', 'isDelayed', 'isDoubled', 'comesAgainLater'],
  cut: ['isLost'],
} as const

/** Stands between the phones and the back-end. */
export async function openConnection(target: string, random: Random) {
  let quality: keyof typeof fates = 'good'
  const counts: Record<string, number> = {}

  async function pass(request: IncomingMessage, response: ServerResponse) {
    const body = await buffer(request)
    const { method, url } = request
    const headers = new Headers(request.headers as Record<string, string>)
    // These headers belong to the connection with the phone. For its own connection to the
    // back-end, fetch sets what it needs.
    for (const name of ['connection', 'content-length', 'host', 'transfer-encoding'])
      headers.delete(name)
    const forward = async () => {
      const answer = await fetch(`${target}${url}`, {
        method,
        headers,
        body: body.length > 0 ? new Uint8Array(body) : undefined,
      })
      return { answer, content: new Uint8Array(await answer.arrayBuffer()) }
    }

    // The quality counts at the moment when the whole body has arrived. If it is bad, two of the
    // seven entries let the request pass undisturbed.
    const fate = random.pick(fates[quality])
    counts[fate] = (counts[fate] ?? 0) + 1
    if (fate === 'isLost') return response.destroy()
    if (fate === 'isDelayed') await sleep(random.number(10, 2000))
    // The back-end gets the request twice in a row, and the phone sees only the second answer.
    if (fate === 'isDoubled') await forward()
    const { answer, content } = await forward()
    // Unlike a lost request, this one has already taken effect on the back-end, but to the phone
    // both look like a broken connection.
    if (fate === 'losesAnswer') return response.destroy()
    // The phone gets its answer now, and the copy follows after a random delay, when newer
    // requests may have overtaken it. Nobody waits for the copy, so its errors are dropped.
    if (fate === 'comesAgainLater')
      setTimeout(() => forward().catch(() => {}), random.number(10, 3000))
    const answerHeaders = Object.fromEntries(answer.headers)
    delete answerHeaders['transfer-encoding']
    return response.writeHead(answer.status, answerHeaders).end(content)
  }

  const server = createServer((request, response) => {
    // If the target can't be reached, the phone sees a broken connection, not an error status.
    pass(request, response).catch(() => response.destroy())
  })
  // With port 0, the system picks a free port, which is known only once the server listens.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    counts,
    setQuality(next: keyof typeof fates) {
      quality = next
      // What is held open would outlast the cut.
      if (next === 'cut') server.closeAllConnections()
    },
    close() {
      server.closeAllConnections()
      server.close()
    },
  }
}
