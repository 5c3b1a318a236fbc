import type { Positioning } from './types'

// A computer doesn't move. Tests replace this with a phone that does.
export const positioning = {
  watch: () => () => {},
} satisfies Positioning
