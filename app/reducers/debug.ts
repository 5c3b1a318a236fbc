import { SET_LAST_SENTRY_EVENT } from 'app/actions/debug'
import { createReducer } from 'app/core/store'

export interface DebugState {
  mockNetworkEnabled: boolean
  mockAccounts?: readonly object[]
  mockInvitations: { driverInitiated: readonly object[]; carrierInitiated: readonly object[] }
  /** What is to be destroyed at the next start. */
  destroyStoredAppDataOnStartup: { db?: boolean; backend?: boolean }
  lastSentryEvent: object | null
  hideNavigationMap: boolean
}

export const debugReducer = createReducer<DebugState>(
  {
    [SET_LAST_SENTRY_EVENT]: (state, { event }: { event: object }) => ({
      ...state,
      lastSentryEvent: event,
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
