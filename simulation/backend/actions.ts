import {
  SET_MOCK_NETWORK_ENABLED,
  UPDATE_MOCK_ACCOUNTS,
  UPDATE_MOCK_INVITATIONS,
  UPDATE_MOCK_TRIPS,
} from 'app/actions/debug'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { SyncResources } from 'app/models/syncResources'
import type { ActionContext, AsyncAction } from 'app/types'
import { isMockBackend, type MockBackend } from './createMockBackend'

// With these actions, a developer acts as the carrier. They do nothing with a real backend.

export const setMockBackendNetworkEnabled = (enabled: boolean) =>
  withMockBackend((backend, { dispatch }) => {
    backend.simulateConnectionFailed = !enabled
    dispatch({ type: SET_MOCK_NETWORK_ENABLED, enabled })
  })

export const refreshMockAccounts = () =>
  withMockBackend((backend, { dispatch }) => {
    dispatch({ type: UPDATE_MOCK_ACCOUNTS, data: backend.DEBUGGetAccounts() })
  })

export const refreshMockInvitations = () =>
  withMockBackend((backend, { dispatch }) => {
    dispatch({ type: UPDATE_MOCK_INVITATIONS, data: backend.DEBUGgetInvitationStatus() })
  })

interface Invitation {
  carrierId?: string | number
  driverEmail?: string
}

/** Sends an invitation, unless it's incomplete. */
export const addMockCarrierInvitation = ({ carrierId, driverEmail }: Invitation) =>
  withMockBackend(async backend => {
    if (carrierId && driverEmail) await backend.DEBUGCarrierInviteDriver(carrierId, driverEmail)
  })

export const removeMockCarrierInvitation = (carrierId: string, driverEmail: string) =>
  withMockBackend(backend => backend.DEBUGCarrierInviteDriver(carrierId, driverEmail, 'DELETE'))

/** Answers a driver who wants to join. Accepting makes the driver a member of the carrier. */
export const respondToMockDriverRequest = (
  carrierId: string,
  driverEmail: string,
  status: 'ACCEPTED' | 'REJECTED',
) => withMockBackend(backend => backend.DEBUGCarrierReplyToDriver(carrierId, driverEmail, status))

export const refreshMockTrips = () =>
  withMockBackend((backend, { dispatch }) => {
    dispatch({ type: UPDATE_MOCK_TRIPS, data: backend.DEBUGGetTrips() })
  })

/** Sends a trip to the logged-in driver. */
export const addMockTrip = () =>
  changeMockTrips(async (backend, { getState }) => {
    const { user } = getState()
    assert(user?.isLoggedIn, 'Log in as the driver who is to get the trip.')
    await backend.DEBUGDispatchTrip(user.email!)
  })

export const changeMockTrip = (id: string) =>
  changeMockTrips(backend => backend.DEBUGChangeTrip(id))

export const cancelMockTrip = (id: string) =>
  changeMockTrips(backend => backend.DEBUGCancelTrip(id))

/** Syncs the phone as if it had been notified. The first trip also changes the carrier. */
const changeMockTrips = (work: MockWork) =>
  withMockBackend(async (backend, context) => {
    await work(backend, context)
    const { DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS } = SyncResources
    context.dispatch(lazySync([DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS]))
  })

type MockWork = (backend: MockBackend, context: ActionContext) => void | Promise<void>

const withMockBackend =
  (work: MockWork): AsyncAction =>
  async context => {
    if (isMockBackend(context.backend)) await work(context.backend, context)
  }
