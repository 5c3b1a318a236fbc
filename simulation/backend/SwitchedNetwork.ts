import type { BackendServer } from './BackendServer'
import { fetchFrom } from './fetchFrom'

/** A connection to an embedded server. Switching it off also cuts requests that are being sent. */
export class SwitchedNetwork {
  private line = new AbortController()

  get isOff() {
    return this.line.signal.aborted
  }
  set isOff(isOff) {
    if (isOff) this.line.abort()
    else if (this.isOff) this.line = new AbortController()
  }

  async fetch(server: BackendServer, path: string, { signal, ...init }: RequestInit) {
    if (this.isOff) throw new Error('the network is switched off')
    const cuts = signal ? [this.line.signal, signal] : [this.line.signal]
    return fetchFrom(server, path, { ...init, signal: AbortSignal.any(cuts) })
  }
}
