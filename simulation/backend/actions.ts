import {
  SET_MOCK_NETWORK_ENABLED,
  UPDATE_MOCK_ACCOUNTS,
  UPDATE_MOCK_INVITATIONS,
} from 'app/actions/debug'
import type { ActionContext, AsyncAction } from 'app/types'
import { isMockBackend, type MockBackend } from './createMockBackend'

// A developer plays the carrier with these. With a real back-end they do nothing.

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

/** An incomplete invitation is ignored. */
export const addMockCarrierInvitation = ({ carrierId, driverEmail }: Invitation) =>
  withMockBackend(async backend => {
    if (carrierId && driverEmail) await backend.DEBUGCarrierInviteDriver(carrierId, driverEmail)
  })

export const removeMockCarrierInvitation = (carrierId: string, driverEmail: string) =>
  withMockBackend(backend => backend.DEBUGCarrierInviteDriver(carrierId, driverEmail, 'DELETE'))

/** Accepting makes the driver one of the carrier's. */
export const respondToMockDriverRequest = (
  carrierId: string,
  driverEmail: string,
  status: 'ACCEPTED' | 'REJECTED',
) => withMockBackend(backend => backend.DEBUGCarrierReplyToDriver(carrierId, driverEmail, status))

const withMockBackend =
  (work: (backend: MockBackend, context: ActionContext) => void | Promise<void>): AsyncAction =>
  async context => {
    if (isMockBackend(context.backend)) await work(context.backend, context)
  }
