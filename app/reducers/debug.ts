/*
 * Holds the switches and mock data for debugging. The mock data is replaced as a whole by each
 * update, whereas the flags for deleting stored data are merged. The slice has no handler for
 * `USER_RESET`, so it outlasts a change of driver.
 */
import {
  SET_DESTROY_STORED_APP_DATA,
  SET_LAST_SENTRY_EVENT,
  SET_MOCK_NETWORK_ENABLED,
  TOGGLE_HIDE_MAP,
  UPDATE_MOCK_ACCOUNTS,
  UPDATE_MOCK_INVITATIONS,
  UPDATE_MOCK_TRIPS,
} from 'app/actions/debug/types'
import { createReducer, on } from 'app/core/store'

/** What to delete at the next start. */
export interface StoredAppData {
  db?: boolean
  backend?: boolean
}

interface MockAccount {
  id: string
  email: string
  first_name: string | null
  last_name: string | null
}

interface MockInvitation {
  carrier_id: string
  driver_email: string
  status: string
}

interface MockTrip {
  id: string
  status: string
  driver_emails: readonly string[]
}

export interface DebugState {
  mockNetworkEnabled: boolean
  /**
   * Undefined until the first update, whereas the other mock data starts with empty lists.
   */
  mockAccounts?: MockAccount[]
  /**
   * An update replaces both lists, so it has to bring both.
   */
  mockInvitations: Record<'driverInitiated' | 'carrierInitiated', MockInvitation[]>
  mockTrips: readonly MockTrip[]
  /**
   * Setting `{ db: true }` and then `{ backend: true }` leaves both set. To take one back, send it
   * as false.
   */
  destroyStoredAppDataOnStartup: StoredAppData
  lastSentryEvent: object | null
  /**
   * The action flips this value and carries none, so dispatching it twice changes nothing.
   */
  hideNavigationMap: boolean
}

export const debugReducer = createReducer<DebugState>(
  [
    on(SET_MOCK_NETWORK_ENABLED, (state, { enabled }) => ({
      ...state,
      mockNetworkEnabled: enabled,
    })),
    on(UPDATE_MOCK_ACCOUNTS, (state, { data }) => ({ ...state, mockAccounts: data })),
    on(UPDATE_MOCK_INVITATIONS, (state, { data }) => ({ ...state, mockInvitations: data })),
    on(UPDATE_MOCK_TRIPS, (state, { data }) => ({ ...state, mockTrips: data })),
    on(SET_LAST_SENTRY_EVENT, (state, { event }) => ({ ...state, lastSentryEvent: event })),
    on(SET_DESTROY_STORED_APP_DATA, (state, { values }) => ({
      ...state,
      destroyStoredAppDataOnStartup: { ...state.destroyStoredAppDataOnStartup, ...values },
    })),
    on(TOGGLE_HIDE_MAP, state => ({ ...state, hideNavigationMap: !state.hideNavigationMap })),
  ],
  {
    mockNetworkEnabled: true,
    mockInvitations: { driverInitiated: [], carrierInitiated: [] },
    mockTrips: [],
    destroyStoredAppDataOnStartup: {},
    lastSentryEvent: null,
    hideNavigationMap: false,
  },
)
