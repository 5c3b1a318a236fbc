type Callback = (...args: unknown[]) => void

/** Timers as the engine has them, but running on while the application is in the background. */
export interface Timers {
  setTimeout(callback: Callback, delay?: number, ...args: unknown[]): unknown
  clearTimeout(id: unknown): void
  setInterval(callback: Callback, delay?: number, ...args: unknown[]): unknown
  clearInterval(id: unknown): void
}
