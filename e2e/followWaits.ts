/**
 * Runs in a page before the app starts. The app uses a worker for its long timers, but a test can't
 * set the clock of a worker. This replaces the worker with timers that use the page's clock.
 */
export function followWaits() {
  // Keep the original functions, because the app replaces them.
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
