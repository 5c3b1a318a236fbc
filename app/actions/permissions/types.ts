/*
 * Declares the action types for reading permissions again, storing their states and asking for
 * one.
 */
import { actionType } from 'app/core/store'
import type { Permission } from 'app/models/profile/PermissionTypes'
import type { PermissionsState } from 'app/reducers/permissions'

export const REFRESH_PERMISSIONS = actionType('REFRESH_PERMISSIONS')
/**
 * Carries a whole `PermissionsState`, not just one permission.
 */
export const PERMISSIONS_CHANGED = actionType<{ permissions: PermissionsState }>(
  'PERMISSIONS_CHANGED',
)
export const REQUEST_PERMISSION = actionType<{ permission: Permission }>('REQUEST_PERMISSION')
