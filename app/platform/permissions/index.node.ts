import type { Permissions } from './types'

export const permissions = {
  read: async () => 'granted',
  request: async () => {},
  openSettings: async () => {},
} satisfies Permissions
