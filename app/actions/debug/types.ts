/*
 * Declares the action types of the debug state through `actionType`, whose type parameter names
 * the fields that an action carries besides its type. The two toggles carry none, so they can't
 * request a particular value. Payload types come from the reducer's own types and follow changes
 * there.
 */
import { actionType } from 'app/core/store'
import type { DebugState, StoredAppData } from 'app/reducers/debug'

export const TOGGLE_DEBUG_DISPLAY = actionType('debug/TOGGLE_DEBUG_DISPLAY')
export const SET_LAST_SENTRY_EVENT = actionType<{ event: object }>('debug/SET_LAST_SENTRY_EVENT')
export const SET_DESTROY_STORED_APP_DATA = actionType<{ values: StoredAppData }>(
  'debug/SET_DESTROY_STORED_APP_DATA',
)
export const SET_MOCK_NETWORK_ENABLED = actionType<{ enabled: boolean }>(
  'debug/SET_MOCK_NETWORK_ENABLED',
)
export const UPDATE_MOCK_INVITATIONS = actionType<{ data: DebugState['mockInvitations'] }>(
  'debug/UPDATE_MOCK_INVITATIONS',
)
export const UPDATE_MOCK_ACCOUNTS = actionType<{ data: DebugState['mockAccounts'] }>(
  'debug/UPDATE_MOCK_ACCOUNTS',
)
export const UPDATE_MOCK_TRIPS = actionType<{ data: DebugState['mockTrips'] }>(
  'debug/UPDATE_MOCK_TRIPS',
)
export const TOGGLE_HIDE_MAP = actionType('debug/TOGGLE_HIDE_MAP')
