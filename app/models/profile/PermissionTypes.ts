export const Permissions = {
  Location: 'location',
  PushNotifications: 'pushNotifications',
  Storage: 'storage',
} as const

export type Permission = (typeof Permissions)[keyof typeof Permissions]

export const PermissionStates = {
  /** The driver wasn't asked yet. */
  NotSet: 'undetermined',
  Granted: 'authorized',
  Rejected: 'denied',
  Restricted: 'restricted',
} as const

export type PermissionState = (typeof PermissionStates)[keyof typeof PermissionStates]
