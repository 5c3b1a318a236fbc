import { SET_DESTROY_STORED_APP_DATA, SET_LAST_SENTRY_EVENT } from 'app/actions/debug'
import { createReducer } from 'app/core/store'

/** What is destroyed at the next start. */
export interface StoredAppData {
  db?: boolean
  backend?: boolean
}

export interface DebugState {
  mockNetworkEnabled: boolean
  mockAccounts?: readonly object[]
  mockInvitations: { driverInitiated: readonly object[]; carrierInitiated: readonly object[] }
  destroyStoredAppDataOnStartup: StoredAppData
  lastSentryEvent: object | null
  hideNavigationMap: boolean
}

export const debugReducer = createReducer<DebugState>(
  {
    [SET_LAST_SENTRY_EVENT]: (state, { event }: { event: object }) => ({
      ...state,
      lastSentryEvent: event,
    }),
    [SET_DESTROY_STORED_APP_DATA]: (state, { values }: { values: StoredAppData }) => ({
      ...state,
      destroyStoredAppDataOnStartup: { ...state.destroyStoredAppDataOnStartup, ...values },
    }),
  },
  {
    mockNetworkEnabled: true,
    mockInvitations: { driverInitiated: [], carrierInitiated: [] },
    destroyStoredAppDataOnStartup: {},
    lastSentryEvent: null,
    hideNavigationMap: false,
  },
)
