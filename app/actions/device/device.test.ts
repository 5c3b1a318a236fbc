import { connectEldDevice, connectEldDeviceIfNotNew } from 'app/actions/connectEld'
import { setCmvPowerUnitNumber, syncVehicle } from 'app/actions/vehicle'
import { addWizard } from 'app/actions/wizard'
import { pass, passUntil, startClock } from 'simulation/testing/clock'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices, findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'
import { activateForVehicle, finishManagementMode, startManagementMode } from '.'

test('a driver connects a new module, and the phone keeps it', async () => {
  startClock('2024-01-15T14:00:00Z')
  const module = new PtModule(new Truck([{ minutes: 60, speed: 88 }], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  const { dispatch, getState } = phone
  dispatch(addWizard('connectEld'))
  dispatch(startManagementMode())
  const found = await passUntil(findModule(phone.devices))

  await passUntil(dispatch(connectEldDeviceIfNotNew(found)))
  expect(getState().wizard.connectEld).toEqual({ isNewEldDevice: true, eldError: '' })
  expect(getState().device.connectedTo).toBeNull()

  await passUntil(dispatch(connectEldDevice(found)))
  dispatch(setCmvPowerUnitNumber('T-1'))
  await passUntil(dispatch(syncVehicle()))
  await passUntil(dispatch(activateForVehicle()))
  await passUntil(dispatch(finishManagementMode()))
  await pass({ seconds: 3 })

  const { device, user, vehicle } = getState()
  expect(device.connectedTo).toMatchObject({
    id: expect.any(Number),
    remoteId: expect.any(String),
    deviceInfo: { lastVehicleVin: '1M8GDM9AXKP042788', lastVehicleCmv: 'T-1' },
  })
  expect(device.lastSavedRecord).toMatchObject({ speed: 88, vehicleId: vehicle?.id })
  expect(device).toMatchObject({ isStreaming: true, autoConnect: true })
  expect(user?.savedDevices).toMatchObject([{ uid: 'PT30 123456' }])
})
