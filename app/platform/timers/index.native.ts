import type { Timers } from './types'

const { setTimeout, clearTimeout, setInterval, clearInterval } = globalThis

// No Expo module offers background timers. These run on as long as the system lets the application
// run, which on Android takes a foreground service.
export const timers = {
  setTimeout,
  clearTimeout: id => clearTimeout(id as number),
  setInterval,
  clearInterval: id => clearInterval(id as number),
} satisfies Timers
