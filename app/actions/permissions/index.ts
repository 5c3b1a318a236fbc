import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { Permission } from 'app/models/profile/PermissionTypes'
import { permissions } from 'app/platform/permissions'
import type { PermissionsState } from 'app/reducers/permissions'
import type { AsyncAction } from 'app/types'
import { PERMISSIONS_CHANGED, REFRESH_PERMISSIONS, REQUEST_PERMISSION } from './types'

export * from './types'

const logger = getLogger('app.actions.permissions')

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

/** Where the driver can grant what was refused before. */
export const goToPermissionsSettings = (): AsyncAction => async () => {
  try {
    await permissions.openSettings()
  } catch (error) {
    logger.debug(`error opening permissions settings ${toError(error).message}`)
  }
}
