/*
 * Reports each permission as granted, so code that needs one continues under Node.
 */
import type { Permissions } from './types'

export const permissions = {
  read: async () => 'granted',
  request: async () => {},
  listen: () => () => {},
  hasSettings: true,
  openSettings: async () => {},
} satisfies Permissions
