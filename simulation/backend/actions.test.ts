import { createAccount } from 'app/actions/onboarding'
import { startApplication } from 'simulation/testing/application'
import { startPhone } from 'simulation/testing/phone'
import { expect, test } from 'vitest'
import {
  addMockCarrierInvitation,
  refreshMockAccounts,
  refreshMockInvitations,
  removeMockCarrierInvitation,
  respondToMockDriverRequest,
  setMockBackendNetworkEnabled,
} from './actions'

test('a developer answers for the carriers and for the network', async () => {
  const { backend, dispatch, getState } = await startPhone()
  const driverEmail = 'new@korvanta.example'
  const account = { email: driverEmail, password: 'driver-2' }
  await dispatch(setMockBackendNetworkEnabled(false))
  // It tells of the connection or, while the start still registers the phone, of that.
  await expect(dispatch(createAccount(account))).rejects.toThrow('failed')
  await dispatch(setMockBackendNetworkEnabled(true))
  await dispatch(createAccount(account))
  await dispatch(refreshMockAccounts())
  expect(getState().debug.mockAccounts).toContainEqual(
    expect.objectContaining({ email: driverEmail }),
  )

  await dispatch(addMockCarrierInvitation({ carrierId: 101, driverEmail }))
  await dispatch(addMockCarrierInvitation({ carrierId: 103, driverEmail }))
  await dispatch(addMockCarrierInvitation({ carrierId: Number('?'), driverEmail }))
  await expect(dispatch(addMockCarrierInvitation({ carrierId: 5, driverEmail }))).rejects.toThrow(
    'there is no carrier 5',
  )
  await dispatch(removeMockCarrierInvitation('101', driverEmail))
  await backend.requestJoinCarrier(getState().user!.accessToken!, '102')
  await dispatch(respondToMockDriverRequest('102', driverEmail, 'REJECTED'))
  await dispatch(refreshMockInvitations())
  const request = { driver_email: driverEmail }
  expect(getState().debug.mockInvitations).toEqual({
    carrierInitiated: [{ ...request, carrier_id: '103', status: 'PENDING' }],
    driverInitiated: [{ ...request, carrier_id: '102', status: 'REJECTED' }],
  })
})

test('a real back-end is left alone', async () => {
  const { dispatch, getState } = startApplication()
  await dispatch(setMockBackendNetworkEnabled(false))
  expect(getState().debug.mockNetworkEnabled).toBe(true)
})
