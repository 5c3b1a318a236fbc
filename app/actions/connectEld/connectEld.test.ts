import { disconnect, startManagementMode } from 'app/actions/device'
import { addWizard } from 'app/actions/wizard'
import { BackendError } from 'app/models/BackendError'
import { Carrier } from 'app/models/ModelRegistry'
import { BleEldError } from 'app/models/vehicle/BleEldError'
import { saveCarrier } from 'app/services/localStorage/accounts'
import { saveDevice } from 'app/services/localStorage/vehicles'
import { pass, passUntil, startClock } from 'simulation/testing/clock'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices, findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'
import { connectEldDevice, connectEldDeviceIfNotNew, setIsNewEldDevice } from '.'

test("a known module is connected right away, a new one isn't", async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  await passUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: true, eldError: '' })
  expect(getState().device).toMatchObject({ connectedTo: null, resolvedDevice: null })

  const { carrier, user } = getState()
  const registered = await passUntil(backend.createDevice(user!.accessToken!, device))
  await passUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: false, eldError: '' })
  const stored = { id: expect.any(Number), remoteId: registered.id, carrierId: carrier?.id }
  expect(getState().device.connectedTo).toMatchObject(stored)
})

test("a module is refused if it belongs to another carrier or can't be looked up", async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  backend.simulateConnectionFailed = true
  await passUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld?.eldError).toBe(BleEldError.ServerConnectionError)

  backend.simulateConnectionFailed = false
  const token = getState().user!.accessToken!
  await passUntil(backend.createDevice(token, device))
  const known = await passUntil(backend.getDeviceByNameAndSerial(token, 'PT30', '123456'))
  const answer = { ...known!, carrier_id: 'other' }
  vi.spyOn(backend, 'getDeviceByNameAndSerial').mockResolvedValue(answer)
  await passUntil(dispatch(connectEldDeviceIfNotNew(device)))
  expect(getState().wizard.connectEld?.eldError).toBe(BleEldError.CarrierMismatch)
  expect(getState().device.connectedTo).toBeNull()
})

test('a module that the phone knows from an earlier carrier works for the current one', async () => {
  const { backend, db, device, dispatch, getState } = await findModuleNearby()
  const former = await passUntil(db.dispatch(saveCarrier(new Carrier({ remoteId: 'former' }))))
  const known = device.clone({ carrierId: former.id, remoteId: 'eld-1' })
  const { id: formerId } = await passUntil(db.dispatch(saveDevice(known)))
  await passUntil(backend.createDevice(getState().user!.accessToken!, device))
  await passUntil(dispatch(connectEldDeviceIfNotNew(device)))
  const { id, carrierId } = getState().device.connectedTo!
  expect(carrierId).toBe(getState().carrier?.id)
  // The module's records for the previous carrier stay separate.
  expect([null, formerId]).not.toContain(id)
})

const { ConnectionFailed, InvalidRequest } = BackendError

test.each([
  [InvalidRequest, [{ reason: 'ManualSetupRequired' }], BleEldError.ManualSetupRequiredError],
  [InvalidRequest, undefined, BleEldError.RejectedError],
  [ConnectionFailed, undefined, BleEldError.ServerConnectionError],
])("a module that can't be registered (%s, %o) is disconnected", async (code, errors, eldError) => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  vi.spyOn(backend, 'createDevice').mockRejectedValue(new BackendError(code, { errors }))
  await passUntil(dispatch(connectEldDevice(device)))
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: false, eldError })
  expect(getState().device.connectedTo).toBeNull()
  expect(getState().busy.isBusy).toBe(false)
})

test("a module is disconnected with an error message if its truck can't be looked up", async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  const lookUp = vi.spyOn(backend, 'getVehicleByVin')
  lookUp.mockRejectedValueOnce(new BackendError(ConnectionFailed))
  await passUntil(dispatch(connectEldDevice(device)))
  expect(getState().wizard.connectEld?.eldError).toBe(BleEldError.ServerConnectionError)
  lookUp.mockRejectedValueOnce(new BackendError('InternalError'))
  const refused = expect(dispatch(connectEldDevice(device))).rejects.toMatchObject({
    code: 'InternalError',
  })
  await passUntil(refused)
  expect(getState().device).toMatchObject({ connectedTo: null, connectingTo: null })
})

test('giving up on a module leaves the question about the next one open', async () => {
  const { backend, device, dispatch, getState } = await findModuleNearby()
  backend.delays.short = 10_000
  const isOver = dispatch(connectEldDevice(device, true))
  await pass({ seconds: 5 })
  await passUntil(dispatch(disconnect(device)))
  dispatch(setIsNewEldDevice(true))
  await passUntil(isOver)
  expect(getState().wizard.connectEld?.isNewEldDevice).toBe(true)
})

/**
 * Starts a phone whose driver is looking for modules nearby, and returns the module that is found.
 */
async function findModuleNearby() {
  startClock('2024-01-15T14:00:00Z')
  const module = new PtModule(new Truck([{ minutes: 60 }], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  phone.dispatch(addWizard('connectEld'))
  phone.dispatch(startManagementMode())
  return { ...phone, device: await passUntil(findModule(phone.devices)) }
}
