import {
  SET_DESTROY_STORED_APP_DATA,
  SET_LAST_SENTRY_EVENT,
  SET_MOCK_NETWORK_ENABLED,
  TOGGLE_HIDE_MAP,
  UPDATE_MOCK_ACCOUNTS,
  UPDATE_MOCK_INVITATIONS,
} from 'app/actions/debug'
import { createReducer } from 'app/core/store'
import type { MockBackend } from 'simulation/backend/createMockBackend'

/** What is destroyed at the next start. */
export interface StoredAppData {
  db?: boolean
  backend?: boolean
}

type MockAccounts = ReturnType<MockBackend['DEBUGGetAccounts']>
type MockInvitations = ReturnType<MockBackend['DEBUGgetInvitationStatus']>

export interface DebugState {
  mockNetworkEnabled: boolean
  mockAccounts?: MockAccounts
  mockInvitations: MockInvitations
  destroyStoredAppDataOnStartup: StoredAppData
  lastSentryEvent: object | null
  hideNavigationMap: boolean
}

export const debugReducer = createReducer<DebugState>(
  {
    [SET_MOCK_NETWORK_ENABLED]: (state, { enabled }: { enabled: boolean }) => ({
      ...state,
      mockNetworkEnabled: enabled,
    }),
    [UPDATE_MOCK_ACCOUNTS]: (state, { data }: { data: MockAccounts }) => ({
      ...state,
      mockAccounts: data,
    }),
    [UPDATE_MOCK_INVITATIONS]: (state, { data }: { data: MockInvitations }) => ({
      ...state,
      mockInvitations: data,
    }),
    [SET_LAST_SENTRY_EVENT]: (state, { event }: { event: object }) => ({
      ...state,
      lastSentryEvent: event,
    }),
    [SET_DESTROY_STORED_APP_DATA]: (state, { values }: { values: StoredAppData }) => ({
      ...state,
      destroyStoredAppDataOnStartup: { ...state.destroyStoredAppDataOnStartup, ...values },
    }),
    [TOGGLE_HIDE_MAP]: state => ({ ...state, hideNavigationMap: !state.hideNavigationMap }),
  },
  {
    mockNetworkEnabled: true,
    mockInvitations: { driverInitiated: [], carrierInitiated: [] },
    destroyStoredAppDataOnStartup: {},
    lastSentryEvent: null,
    hideNavigationMap: false,
  },
)
