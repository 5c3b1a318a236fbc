/*
 * Plays through the developer actions on a simulated phone: as a carrier with invitations and join
 * requests, as a dispatcher with a trip, and without a simulated backend. What the carrier's side
 * sees is read from the `debug` state, which changes after a refresh action, while the driver's
 * side has to sync before its state is read.
 */
import { createAccount } from 'app/actions/onboarding'
import { forceSync } from 'app/actions/sync'
import { startTrip } from 'app/actions/tripWorkflow'
import { demoDriver } from 'simulation/backend/seed'
import { startApplication } from 'simulation/testing/application'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test } from 'vitest'
import {
  addMockCarrierInvitation,
  addMockTrip,
  cancelMockTrip,
  changeMockTrip,
  refreshMockAccounts,
  refreshMockInvitations,
  refreshMockTrips,
  removeMockCarrierInvitation,
  respondToMockDriverRequest,
  setMockBackendNetworkEnabled,
} from './actions'

test('a developer can act as a carrier and switch the network off', async () => {
  const { backend, dispatch, getState } = await startPhone()
  const driverEmail = 'new@korvanta.example'
  const account = { email: driverEmail, password: 'driver-2' }
  await dispatch(setMockBackendNetworkEnabled(false))
  // The error is about the connection or, if the phone is still being registered, about that.
  await expect(dispatch(createAccount(account))).rejects.toThrow('failed')
  // The account can't be created before the network is back on.
  await dispatch(setMockBackendNetworkEnabled(true))
  await dispatch(createAccount(account))
  await dispatch(refreshMockAccounts())
  expect(getState().debug.mockAccounts).toContainEqual(
    expect.objectContaining({ email: driverEmail }),
  )

  await dispatch(addMockCarrierInvitation({ carrierId: 101, driverEmail }))
  await dispatch(addMockCarrierInvitation({ carrierId: 103, driverEmail }))
  // `Number('?')` is NaN, which is falsy, so the action takes the invitation as incomplete and
  // sends nothing. Carrier 5 below is complete but unknown, so that one fails.
  await dispatch(addMockCarrierInvitation({ carrierId: Number('?'), driverEmail }))
  await expect(dispatch(addMockCarrierInvitation({ carrierId: 5, driverEmail }))).rejects.toThrow(
    'there is no carrier 5',
  )
  // The invitation was sent with the number 101 and is withdrawn with the text '101'. Both must
  // lead to the same row.
  await dispatch(removeMockCarrierInvitation('101', driverEmail))
  // Joining is the driver's step, so it goes to the backend with the driver's token and not
  // through a developer action.
  await backend.requestJoinCarrier(getState().user!.accessToken!, '102')
  await dispatch(respondToMockDriverRequest('102', driverEmail, 'REJECTED'))
  await dispatch(refreshMockInvitations())
  const request = { driver_email: driverEmail }
  // Of the four invitations, only 103 is left: 101 was withdrawn, and the other two were never
  // saved.
  expect(getState().debug.mockInvitations).toEqual({
    carrierInitiated: [{ ...request, carrier_id: '103', status: 'PENDING' }],
    driverInitiated: [{ ...request, carrier_id: '102', status: 'REJECTED' }],
  })
})

test('a developer can send the driver a trip, change it during the drive, and cancel it', async () => {
  const { dispatch, getState } = await startPhoneWithDriver()
  const sync = () => dispatch(forceSync())
  await dispatch(addMockTrip())
  await sync()
  const [trip] = getState().tripWorkflow.tripQueue
  // The phone starts the trip by its own id, while the carrier's actions need `remoteId`.
  await dispatch(startTrip(trip.id!))
  await dispatch(changeMockTrip(trip.remoteId!))
  await sync()
  const { config } = getState().tripWorkflow.activeWorkflow!
  expect(config.waypoints.map(({ marker }) => marker)).toEqual(['pickup', 'dropoff', 'fuel'])
  // The new stop is last in the list of waypoints, but the routes set the order of the drive: the
  // fuel stop comes between the pickup and the dropoff.
  expect(config.routePlan!.routes.map(({ toWaypointId }) => toWaypointId)).toEqual([
    'wp-1',
    'fuel-2',
    'wp-2',
  ])
  await dispatch(cancelMockTrip(trip.remoteId!))
  await sync()
  expect(getState().tripWorkflow.activeWorkflow).toBeNull()
  await dispatch(refreshMockTrips())
  expect(getState().debug.mockTrips).toEqual([
    { id: trip.remoteId, status: 'CANCELED', driver_emails: [demoDriver.email] },
  ])
})

test('the actions of developers do nothing with a real backend', async () => {
  const { dispatch, getState } = startApplication()
  await dispatch(setMockBackendNetworkEnabled(false))
  // The action would have set this to false if it had run.
  expect(getState().debug.mockNetworkEnabled).toBe(true)
})
