import type { Pointer } from './types'

export const pointer = {
  // A touch only takes the focus away when it ends, if at all.
  whenReleased: callback => callback(),
} satisfies Pointer
