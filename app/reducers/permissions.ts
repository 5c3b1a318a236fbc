import { createReducer } from 'app/core/store'

/** The state of each permission the phone was asked about. */
export type PermissionsState = Readonly<Record<string, string>>

export const permissionsReducer = createReducer<PermissionsState>({}, {})
