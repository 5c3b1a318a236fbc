/*
 * Counts the app as visible all the time, without reporting changes.
 */
import type { Foreground } from './types'

export const foreground = {
  getState: () => 'active',
  listen: () => () => {},
} satisfies Foreground
