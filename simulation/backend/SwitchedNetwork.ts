import type { BackendServer } from './BackendServer'
import { fetchFrom } from './fetchFrom'

/** The way to an embedded server. Switched off, it cuts the requests that are under way too. */
export class SwitchedNetwork {
  private readonly requests = new Set<AbortController>()
  private isCut = false

  get isOff() {
    return this.isCut
  }
  set isOff(isOff) {
    this.isCut = isOff
    if (isOff) for (const request of this.requests) request.abort()
  }

  async fetch(server: BackendServer, path: string, init: RequestInit) {
    if (this.isCut) throw new Error('the network is switched off')
    const request = new AbortController()
    const abort = () => request.abort()
    init.signal?.addEventListener('abort', abort)
    this.requests.add(request)
    try {
      return await fetchFrom(server, path, { ...init, signal: request.signal })
    } finally {
      this.requests.delete(request)
      init.signal?.removeEventListener('abort', abort)
    }
  }
}
