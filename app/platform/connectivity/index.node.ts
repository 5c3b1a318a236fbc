/*
 * Acts as if there were always a network, so listeners are never called.
 */
import type { Connectivity } from './types'

export const connectivity = {
  isOnline: async () => true,
  listen: () => () => {},
} satisfies Connectivity
