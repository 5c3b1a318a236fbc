/*
 * Passes requests to an embedded server and delays them as a slow line would. A request waits for
 * its upload, the server's answer, a fixed latency and then the download.
 */
import { createDeferred } from 'app/core/async/Deferred'
import { sleep } from 'app/core/async/sleep'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { fetchFrom } from 'simulation/backend/fetchFrom'

const pieceSize = 1000
const headerSize = 500
const latencyMs = 100

/** A slow connection to an embedded server. Parallel requests share the speed of each direction. */
export class SlowLine {
  bytesPerSecond = Number.POSITIVE_INFINITY
  /**
   * Each direction has a chain of sleeps. A piece is appended to its end, so parallel requests
   * take turns piece by piece.
   */
  private readonly turns = { up: Promise.resolve(), down: Promise.resolve() }
  private awaited = { field: '', begun: createDeferred() }

  constructor(private readonly server: BackendServer) {}

  /** Waits until a request that contains the field has been running for a second. */
  async waitFor(field: string) {
    // Call this before the request starts, because `fetch` looks at the awaited field just once,
    // at its beginning.
    this.awaited = { field, begun: createDeferred() }
    await this.awaited.begun.promise
    await sleep(1000)
  }

  async fetch(path: string, init: RequestInit = {}) {
    const body = await new Response(init.body).text()
    const { begun, field } = this.awaited
    if (field && body.includes(field)) begun.resolve()
    await this.pass('up', body.length)
    const { headers, status, ...answer } = await fetchFrom(this.server, path, { ...init, body })
    const content = await new Response(answer.body).arrayBuffer()
    await sleep(latencyMs)
    await this.pass('down', content.byteLength)
    return new Response(content, { headers, status })
  }

  private async pass(direction: 'up' | 'down', size: number) {
    if (this.bytesPerSecond === Number.POSITIVE_INFINITY) return
    // For 1600 bytes the rest is 2100, sent as pieces of 1000, 1000 and 100. At 1000 bytes per
    // second they take 1000, 1000 and 100 ms.
    for (let rest = size + headerSize; rest > 0; rest -= pieceSize) {
      const ms = (1000 * Math.min(rest, pieceSize)) / this.bytesPerSecond
      this.turns[direction] = this.turns[direction].then(() => sleep(ms))
      await this.turns[direction]
    }
  }
}
