import type { Speech } from './types'

// Nobody listens to a Node process; tests hear for themselves.
export const speech = {
  say() {},
  stop() {},
} satisfies Speech
