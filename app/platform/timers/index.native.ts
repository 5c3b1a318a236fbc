import type { Timers } from './types'

const { setTimeout, clearTimeout, setInterval, clearInterval } = globalThis

// In the background, these continue as long as the system lets the app run. On Android, this
// requires the task of the foreground service.
export const timers = {
  setTimeout,
  clearTimeout: id => clearTimeout(id as number),
  setInterval,
  clearInterval: id => clearInterval(id as number),
} satisfies Timers
