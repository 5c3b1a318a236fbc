type Callback = (...args: unknown[]) => void

/** Timers like those of the engine, which continue while the app is in the background. */
export interface Timers {
  setTimeout(callback: Callback, delay?: number, ...args: unknown[]): unknown
  clearTimeout(id: unknown): void
  setInterval(callback: Callback, delay?: number, ...args: unknown[]): unknown
  clearInterval(id: unknown): void
}
