import type { Positioning } from './types'

// A computer stays where it is. Tests put a phone on its way in its place.
export const positioning = {
  watch: () => () => {},
} satisfies Positioning
