/**
 * Names the phone permissions and the states they can be in; both union types are derived from the
 * tables, so they follow every change there.
 */
export const Permissions = {
  Location: 'location',
  PushNotifications: 'pushNotifications',
  Storage: 'storage',
} as const

export type Permission = (typeof Permissions)[keyof typeof Permissions]

export const PermissionStates = {
  /** The phone hasn't asked the driver yet. */
  NotSet: 'undetermined',
  Granted: 'authorized',
  Rejected: 'denied',
  Restricted: 'restricted',
} as const

export type PermissionState = (typeof PermissionStates)[keyof typeof PermissionStates]
