import { PERMISSIONS_CHANGED } from 'app/actions/permissions'
import { createReducer } from 'app/core/store'
import type { Permission, PermissionState } from 'app/models/account/PermissionTypes'

/** Empty until the phone was asked for the first time. */
export type PermissionsState = Readonly<Partial<Record<Permission, PermissionState>>>

export const permissionsReducer = createReducer<PermissionsState>(
  { [PERMISSIONS_CHANGED]: (_, { permissions }: { permissions: PermissionsState }) => permissions },
  {},
)
