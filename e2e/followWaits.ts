/**
 * Runs in a page before the application does. That has its long waits counted by a worker, whose clock
 * nobody can set; here they go by the page's own.
 */
export function followWaits() {
  // The application replaces these.
  const { clearTimeout, setInterval, setTimeout } = window
  const start = { setInterval, setTimeout }
  class Waits {
    onmessage?: (message: { data: number }) => void
    private readonly running = new Map<number, number>()

    postMessage({ id, kind, delay }: { id: number; kind?: keyof typeof start; delay?: number }) {
      clearTimeout(this.running.get(id))
      this.running.delete(id)
      const tell = () => {
        if (kind === 'setTimeout') this.running.delete(id)
        this.onmessage?.({ data: id })
      }
      if (kind) this.running.set(id, start[kind](tell, delay))
    }
  }
  window.Worker = new Proxy(Worker, {
    construct: (target, [url, options]) =>
      `${url}`.startsWith('blob:') ? new Waits() : new target(url, options),
  })
}
