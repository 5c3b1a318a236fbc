import type { Permission } from 'app/models/PermissionTypes'
import type { PermissionsState } from 'app/reducers/permissions'

export const REFRESH_PERMISSIONS = 'REFRESH_PERMISSIONS'
export const PERMISSIONS_CHANGED = 'PERMISSIONS_CHANGED'
export const REQUEST_PERMISSION = 'REQUEST_PERMISSION'

/** Has the states of all permissions read again. */
export const refreshPermissions = () => ({ type: REFRESH_PERMISSIONS })

export const updatePermissions = (permissions: PermissionsState) => ({
  type: PERMISSIONS_CHANGED,
  permissions,
})

/** Has the phone ask the driver. */
export const requestPermission = (permission: Permission) => ({
  type: REQUEST_PERMISSION,
  permission,
})
