/*
 * Holds the phone's permissions as last reported, where each report replaces the previous one
 * entirely, so a permission that it leaves out disappears.
 */
import { PERMISSIONS_CHANGED } from 'app/actions/permissions/types'
import { createReducer, on } from 'app/core/store'
import type { Permission, PermissionState } from 'app/models/profile/PermissionTypes'

/** Empty until the phone's permissions have been read. */
export type PermissionsState = Readonly<Partial<Record<Permission, PermissionState>>>

export const permissionsReducer = createReducer<PermissionsState>(
  [on(PERMISSIONS_CHANGED, (_, { permissions }) => permissions)],
  {},
)
