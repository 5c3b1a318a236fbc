/*
 * Runs the onboarding actions on a simulated phone and backend, from creating an account and
 * joining a carrier to resetting a password and logging in again. Tests start either with
 * `openOnboarding`, before a driver has logged in, or with `startLoggedInPhone`, where they log
 * the driver out first and then test the next login. They change the backend directly or make its
 * responses hang, then check the store and the current route.
 */
import { BackendError } from 'app/models/BackendError'
import { Carrier, Device, RawData, Vehicle } from 'app/models/ModelRegistry'
import { saveRawData } from 'app/services/localStorage/rawData'
import { saveDevice, saveVehicle } from 'app/services/localStorage/vehicles'
import { demoDriver } from 'simulation/backend/seed'
import { hang } from 'simulation/testing/faults'
import { startLoggedInPhone } from 'simulation/testing/office'
import { startPhone } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'
import { acceptCarrierInvitation, refreshApprovedCarriers } from '../carrierSelection'
import { markUserAsLoggedIn, markUserAsLoggedOut, updateCarrier, updateProfile } from '../profile'
import { forceSync, SyncCanceled } from '../sync'
import { gotoCarrierSelection, userDidLogin } from '../ui/onboardingNavigation'
import { addWizard } from '../wizard'
import { createAccount, login, requestResetPassword, resetPassword, startELogging } from '.'

/**
 * Adds the wizard first because the tests read `wizard.carrierSelection`. `getRoute` reads the
 * state at each call, so it gives the screen that is on top at that moment.
 */
async function openOnboarding() {
  const phone = await startPhone()
  const { dispatch, getState } = phone
  dispatch(addWizard('carrierSelection'))
  const getRoute = () => getState().nav.onboarding.routes.at(-1)!
  return { ...phone, getRoute }
}

const newDriver = { email: 'new@korvanta.example', password: 'driver-2' }

test('a new driver sees the right screen at each step of joining a carrier', async () => {
  const { backend, dispatch, getState, getRoute } = await openOnboarding()
  await dispatch(createAccount(newDriver))
  await dispatch(userDidLogin())
  expect(getRoute().routeName).toBe('AddDriverInformation')
  await dispatch(gotoCarrierSelection())
  expect(getRoute().routeName).toBe('UnauthorizedEmail')

  // This changes only the backend. The app learns of the invitation from the next
  // `gotoCarrierSelection`.
  await backend.DEBUGCarrierInviteDriver('101', newDriver.email)
  await dispatch(gotoCarrierSelection())
  expect(getRoute().routeName).toBe('AuthorizedEmail')
  expect(getState().wizard.carrierSelection!.approvedCarriers).toMatchObject([{ remoteId: '101' }])

  // The request bypasses the app's store, so the app has to find out from the backend that carrier
  // 102 is pending.
  await backend.requestJoinCarrier(getState().user!.accessToken!, '102')
  await dispatch(gotoCarrierSelection())
  const carrierInfo = { remoteId: '102', name: 'Bluegrass Reefer Express' }
  expect(getRoute()).toMatchObject({ routeName: 'CarrierRequestSent', params: { carrierInfo } })

  await backend.DEBUGCarrierReplyToDriver('102', newDriver.email, 'ACCEPTED')
  await dispatch(refreshApprovedCarriers())
  expect(getState().wizard.carrierSelection).toMatchObject({
    joinCarrierRequestStatus: 'ACCEPTED',
    pendingRequests: [],
  })
  await dispatch(gotoCarrierSelection())
  expect(getRoute().routeName).toBe('CarrierSummary')
  expect(getState().carrier!.remoteId).toBe('102')
})

test('the entries of a new driver are kept if the backend refuses them', async () => {
  const { backend, dispatch, getState } = await openOnboarding()
  await dispatch(createAccount(newDriver))
  await dispatch(updateProfile({ licenseNumber: 'F1234567' }))
  // Fails every call from here on, not just the first, so the license number stays an unsent
  // change.
  vi.spyOn(backend, 'updateDriverInfo').mockRejectedValue(new BackendError('InternalError'))
  await dispatch(gotoCarrierSelection())
  await backend.DEBUGCarrierInviteDriver('101', newDriver.email)
  await dispatch(acceptCarrierInvitation(new Carrier({ remoteId: '101' })))
  // `toMatchObject` compares arrays in full, so joining the carrier must not add a dirty field of
  // its own.
  const dirtyFields = ['licenseNumber']
  expect(getState().user).toMatchObject({ licenseNumber: 'F1234567', dirtyFields })
})

test('a forgotten password is replaced with the pincode, an expired one with the old password', async () => {
  const { dispatch, getState } = await openOnboarding()
  const { email, password } = demoDriver
  await dispatch(requestResetPassword({ email }))
  const wrong = { email, pincode: '000000', password: 'sesame-2' }
  await expect(dispatch(resetPassword(wrong))).rejects.toMatchObject({ code: 'InvalidRequest' })
  await dispatch(resetPassword({ ...wrong, pincode: '246810' }))
  // The old password here is the one that the pincode has just set, so this also proves that the
  // first reset worked.
  await dispatch(resetPassword({ email, oldPassword: 'sesame-2', password: 'sesame-3' }))
  const refused = dispatch(login({ email, password }))
  // `authenticate` passes this code on. Only `InvalidClientCredentials` makes it register the
  // installation again and retry.
  await expect(refused).rejects.toMatchObject({ code: 'InvalidUserCredentials' })
  expect(getState()).toMatchObject({ user: null, busy: { isBusy: false } })
  await dispatch(login({ email, password: 'sesame-3' }))
  expect(getState().user!.email).toBe(email)
})

test('the logs of a driver without an account stay on the phone', async () => {
  const first = await openOnboarding()
  await first.dispatch(startELogging())
  const { id } = first.getState().user!
  const carrier = { name: 'Own', timezone: 'America/Denver' }
  // Both updates start before either has saved. The carrier must end up with both values, so
  // neither may overwrite the other's.
  await Promise.all([
    first.dispatch(updateCarrier({ timezone: carrier.timezone })),
    first.dispatch(updateCarrier({ name: carrier.name })),
  ])
  // Finds the user without a remote ID that the first call saved, so the ID stays the same and the
  // carrier is kept.
  await first.dispatch(startELogging())
  expect(first.getState()).toMatchObject({ user: { id }, carrier })
  await first.dispatch(userDidLogin())
  expect(first.getRoute().routeName).toBe('PermissionPriming')
})

test.each(['Vehicle', 'save_raw_data'])(
  'a login does not wait for the response to %s',
  async question => {
    const { db, dispatch, getState, server } = await startLoggedInPhone()
    const { carrierId } = getState().user!
    const [truck] = server.db.vehicles.all()
    const [module] = server.db.loggers.all()
    const { id: remoteId, product_name: productName, serial_number: serialNumber } = module!
    await db.dispatch(saveVehicle(new Vehicle({ carrierId, remoteId: truck!.id, vin: truck!.vin })))
    const device = new Device({ carrierId, remoteId, productName, serialNumber })
    // The raw data refers to the device by its local ID, so the device has to be saved first.
    const { id: deviceId } = await db.dispatch(saveDevice(device))
    await dispatch(markUserAsLoggedOut())
    // Stored after the logout, so the session that has just ended can't have uploaded it.
    await db.dispatch(saveRawData([new RawData({ deviceId, time: Temporal.Now.instant() })]))

    const { hangs, stopFault } = hang(server, question)
    // If the login waited for the hanging response, this would never finish and the test would
    // time out.
    await dispatch(login(demoDriver))
    await dispatch(markUserAsLoggedIn())
    const firstRun = dispatch(forceSync())
    // Shows that the question was asked at all. Without this, the test would also pass if the app
    // never sent it.
    await hangs
    stopFault()
    await firstRun
  },
)

test('a canceled login does not block the next one', async () => {
  const { dispatch, getState, server } = await startLoggedInPhone()
  await dispatch(markUserAsLoggedOut())
  const { hangs, stopFault } = hang(server, 'daily_logs(')
  // The expectation is attached before the wait, so the rejection already has a handler when it
  // comes.
  const cancelled = expect(dispatch(login(demoDriver))).rejects.toBeInstanceOf(SyncCanceled)
  await hangs
  // `login` offers a cancellation for the download but not for the authentication, so the test has
  // to wait for the hanging request first.
  dispatch(getState().busy.cancellation!.action)
  await cancelled
  expect(getState()).toMatchObject({ busy: { isBusy: false }, sync: { isSyncing: false } })
  // Starts before the fault ends, right after the canceled run, so a sync that was still marked as
  // running would get in its way.
  const again = dispatch(login(demoDriver))
  stopFault()
  await again
  expect(getState().dailyLogs.all).not.toEqual([])
})
