import type { Timers } from './types'

const { setTimeout, clearTimeout, setInterval, clearInterval } = globalThis

// In the background these run on while the system lets the application run. On Android that takes the
// task of the foreground service.
export const timers = {
  setTimeout,
  clearTimeout: id => clearTimeout(id as number),
  setInterval,
  clearInterval: id => clearInterval(id as number),
} satisfies Timers
