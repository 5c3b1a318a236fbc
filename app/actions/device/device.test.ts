/*
 * Takes a simulated truck and module through a first connection and then reads the phone's store.
 * One leg at a steady speed of 88 is enough, because the checks concern the result: the stored
 * module, the last saved record and the settings for connecting again.
 */
import { pass, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

test('a driver connects a new module, and the phone keeps it', async () => {
  startClock('2024-01-15T14:00:00Z')
  const module = new PtModule(new Truck([{ minutes: 60, speed: 88 }], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  await connectModule(phone)
  await pass({ seconds: 3 })

  const { device, user, vehicle } = phone.getState()
  // Both IDs are generated, so the test checks their types and not their values.
  expect(device.connectedTo).toMatchObject({
    id: expect.any(Number),
    remoteId: expect.any(String),
    deviceInfo: { lastVehicleVin: '1M8GDM9AXKP042788', lastVehicleCmv: 'T-1' },
  })
  // The speed matches the leg above, and `vehicleId` ties the record to the current vehicle.
  expect(device.lastSavedRecord).toMatchObject({ speed: 88, vehicleId: vehicle?.id })
  expect(device).toMatchObject({ isStreaming: true, autoConnect: true })
  expect(user?.savedDevices).toMatchObject([{ uid: 'PT30 123456' }])
})
