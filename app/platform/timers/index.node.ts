import type { Timers } from './types'

const { setTimeout, clearTimeout, setInterval, clearInterval } = globalThis

export const timers = {
  setTimeout,
  clearTimeout: id => clearTimeout(id as NodeJS.Timeout),
  setInterval,
  clearInterval: id => clearInterval(id as NodeJS.Timeout),
} satisfies Timers
