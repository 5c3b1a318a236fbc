import type { Pointer } from './types'

export const pointer = {
  // A touch takes the focus away only when it ends, if at all.
  whenReleased: callback => callback(),
} satisfies Pointer
