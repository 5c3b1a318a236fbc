import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { type Permission, PermissionStates } from 'app/models/profile/PermissionTypes'
import { permissions } from 'app/platform/permissions'
import type { PermissionsState } from 'app/reducers/permissions'
import type { AsyncAction, State } from 'app/types'
import { PERMISSIONS_CHANGED, REFRESH_PERMISSIONS, REQUEST_PERMISSION } from './types'

export * from './types'

const logger = getLogger('app.actions.permissions')

/** Returns true if the app may use the phone's location. */
export const mayUseLocation = ({ permissions }: State) =>
  permissions.location === PermissionStates.Granted

/** Reads the state of all permissions again. */
export const refreshPermissions = () => ({ type: REFRESH_PERMISSIONS })

export const updatePermissions = (permissions: PermissionsState) => ({
  type: PERMISSIONS_CHANGED,
  permissions,
})

/** Asks the driver for a permission. */
export const requestPermission = (permission: Permission) => ({
  type: REQUEST_PERMISSION,
  permission,
})

/** Opens the phone's settings, where the driver can grant a permission that was denied before. */
export const goToPermissionsSettings = (): AsyncAction => async () => {
  try {
    await permissions.openSettings()
  } catch (error) {
    logger.debug(`error opening permissions settings ${toError(error).message}`)
  }
}
