/*
 * Runs the connection of an ELD module against a simulated truck, phone and backend. Each test
 * starts from `findModuleNearby`, which leaves the driver on the connection screen with one module
 * found but not connected. The tests then make the backend know, refuse or fail to answer for that
 * module, and check the wizard's error and question as well as the device that ends up connected.
 * Time is simulated, so an action that waits must be wrapped in `runTimersUntil`.
 */
import { disconnect, startManagementMode } from 'app/actions/device'
import { addWizard } from 'app/actions/wizard'
import { BackendError } from 'app/models/BackendError'
import { Carrier } from 'app/models/ModelRegistry'
import { BleEldError } from 'app/models/vehicle/BleEldError'
import { saveCarrier } from 'app/services/localStorage/accounts'
import { saveDevice } from 'app/services/localStorage/vehicles'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices, findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'
import { connectEldDevice, connectEldDeviceIfNotNew, setIsNewEldDevice } from '.'

test("a known module is connected right away, a new one isn't", async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  await runTimersUntil(dispatch(connectEldDeviceIfNotNew(device)))
  // The driver must confirm a new module first, so the question is open, there is no error, and
  // nothing is connected yet.
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: true, eldError: '' })
  expect(getState().device).toMatchObject({ connectedTo: null, resolvedDevice: null })

  const { carrier, user } = getState()
  // Once the backend has the module registered, the same action connects it without asking.
  const registered = await runTimersUntil(backend.createDevice(user!.accessToken!, device))
  await runTimersUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: false, eldError: '' })
  const stored = { id: expect.any(Number), remoteId: registered.id, carrierId: carrier?.id }
  expect(getState().device.connectedTo).toMatchObject(stored)
})

test("a module is refused if it belongs to another carrier or can't be looked up", async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  // With no connection the lookup yields no device, which is reported as a server error rather
  // than as a new module.
  backend.simulateConnectionFailed = true
  await runTimersUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld?.eldError).toBe(BleEldError.ServerConnectionError)

  backend.simulateConnectionFailed = false
  const token = getState().user!.accessToken!
  await runTimersUntil(backend.createDevice(token, device))
  const known = await runTimersUntil(backend.getDeviceByNameAndSerial(token, 'PT30', '123456'))
  // Only the carrier differs from the real answer, so the mismatch alone must stop the connection.
  const answer = { ...known!, carrier_id: 'other' }
  vi.spyOn(backend, 'getDeviceByNameAndSerial').mockResolvedValue(answer)
  await runTimersUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld?.eldError).toBe(BleEldError.CarrierMismatch)
  expect(getState().device.connectedTo).toBeNull()
})

test('a module that the phone knows from an earlier carrier works for the current one', async () => {
  const { backend, db, device, dispatch, getState } = await findModuleNearby()
  const former = await runTimersUntil(db.dispatch(saveCarrier(new Carrier({ remoteId: 'former' }))))
  const known = device.clone({ carrierId: former.id, remoteId: 'eld-1' })
  // The phone now has a record of this module under the former carrier, with an id of its own.
  const { id: formerId } = await runTimersUntil(db.dispatch(saveDevice(known)))
  await runTimersUntil(backend.createDevice(getState().user!.accessToken!, device))
  await runTimersUntil(dispatch(connectEldDeviceIfNotNew(device)))
  // The id must be neither null, which would mean that the module wasn't saved, nor the id of the
  // former carrier's record.
  const { id, carrierId } = getState().device.connectedTo!
  expect(carrierId).toBe(getState().carrier?.id)
  // The module's records for the previous carrier stay separate.
  expect([null, formerId]).not.toContain(id)
})

const { ConnectionFailed, InvalidRequest } = BackendError

// An InvalidRequest is only explained as a manual setup if its first error gives that reason.
// Without any errors, it counts as a plain rejection.
test.each([
  [InvalidRequest, [{ reason: 'ManualSetupRequired' }], BleEldError.ManualSetupRequiredError],
  [InvalidRequest, undefined, BleEldError.RejectedError],
  [ConnectionFailed, undefined, BleEldError.ServerConnectionError],
])("a module that can't be registered (%s, %o) is disconnected", async (code, errors, eldError) => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  vi.spyOn(backend, 'createDevice').mockRejectedValue(new BackendError(code, { errors }))
  await runTimersUntil(dispatch(connectEldDevice(device)))
  // The module had been connected before its registration failed, so both the error and the
  // disconnection matter here. The question about a new module is closed as well.
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: false, eldError })
  expect(getState().device.connectedTo).toBeNull()
  expect(getState().busy.isBusy).toBe(false)
})

test("a module is disconnected with an error message if its truck can't be looked up", async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  const lookUp = vi.spyOn(backend, 'getVehicleByVin')
  // A connection failure ends up as a message in the wizard, and the action itself doesn't reject.
  lookUp.mockRejectedValueOnce(new BackendError(ConnectionFailed))
  await runTimersUntil(dispatch(connectEldDevice(device)))
  expect(getState().wizard.connectEld?.eldError).toBe(BleEldError.ServerConnectionError)
  lookUp.mockRejectedValueOnce(new BackendError('InternalError'))
  // The expectation is attached before the timers run, so that the rejection is already handled
  // when it occurs. This error has no message in the wizard and must reach the caller.
  const refused = expect(dispatch(connectEldDevice(device))).rejects.toMatchObject({
    code: 'InternalError',
  })
  await runTimersUntil(refused)
  expect(getState().device).toMatchObject({ connectedTo: null, connectingTo: null })
})

test('giving up on a module leaves the question about the next one open', async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  // Makes the backend slow enough that the attempt is still under way when the driver gives up
  // after 5 seconds.
  backend.delays.short = 10_000
  // With `true`, the attempt doesn't touch the question when it ends. Otherwise it would reset the
  // flag that is set for the next module below.
  const isOver = dispatch(connectEldDevice(device, true))
  await advanceTime({ seconds: 5 })
  await runTimersUntil(dispatch(disconnect(device)))
  dispatch(setIsNewEldDevice(true))
  await runTimersUntil(isOver)
  expect(getState().wizard.connectEld?.isNewEldDevice).toBe(true)
})

/**
 * Starts a phone whose driver is looking for modules nearby, and returns the module that is found.
 */
async function findModuleNearby() {
  // The clock must start first, because the truck takes its start time from `Date.now()`.
  startClock('2024-01-15T14:00:00Z')
  const module = new PtModule(new Truck([{ minutes: 60 }], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  phone.dispatch(addWizard('connectEld'))
  // Without management mode, `connectEldDeviceIfNotNew` would stop right after the lookup.
  phone.dispatch(startManagementMode())
  return { ...phone, device: await runTimersUntil(findModule(phone.devices)) }
}
