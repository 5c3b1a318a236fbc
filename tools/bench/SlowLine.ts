import { sleep } from 'app/core/async/sleep'

const pieceSize = 1000
const latencyMs = 100

/** A line on which everything that is under way gets the same share, each direction by itself. */
export class SlowLine {
  private readonly turns = { up: Promise.resolve(), down: Promise.resolve() }

  constructor(public bytesPerSecond: number) {}

  async carry(body: BodyInit | null | undefined, ask: () => Promise<Response>) {
    await this.pass('up', 500 + (typeof body === 'string' ? body.length : 0))
    const response = await ask()
    const text = await new Response(response.body).arrayBuffer()
    await sleep(latencyMs)
    await this.pass('down', 300 + text.byteLength)
    const { headers, status } = response
    return new Response(text, { headers, status })
  }

  private async pass(direction: 'up' | 'down', size: number) {
    if (this.bytesPerSecond === Infinity) return
    for (let rest = size; rest > 0; rest -= pieceSize) {
      const ms = (1000 * Math.min(rest, pieceSize)) / this.bytesPerSecond
      this.turns[direction] = this.turns[direction].then(() => sleep(ms))
      await this.turns[direction]
    }
  }
}
