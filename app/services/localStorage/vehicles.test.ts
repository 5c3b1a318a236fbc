import { Device } from 'app/models/vehicle/Device'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as vehicles from './vehicles'

test('modules are found by carrier, name and back-end id', async () => {
  const db = await openTestDatabase()
  const uid = { productName: 'PT30', serialNumber: '7' }
  await saveAll(db, [
    vehicles.saveDevice(new Device({ ...uid, carrierId: 1, remoteId: 'device-1' })),
    vehicles.saveDevice(new Device({ ...uid, serialNumber: '8' })),
  ])
  const cases = [
    [vehicles.getAllDevicesForCarrier(1), [1]],
    [vehicles.getDeviceByUID({ ...uid, serialNumber: '8' }), 2],
    [vehicles.getDeviceByUID({ ...uid, serialNumber: '9' }), null],
    [vehicles.getDeviceByRemoteId('device-1'), 1],
    [vehicles.getDeviceByRemoteId('device-2'), null],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)
})

test('a vehicle from the back-end takes the row of the same VIN and carrier', async () => {
  const db = await openTestDatabase()
  const typed = new Vehicle({ vin: '-1M8GDMX', carrierId: 1 })
  await db.dispatch(vehicles.saveVehicle(typed))

  const downloaded = new Vehicle({ vin: '1M8GDMX', carrierId: 1, remoteId: 'vehicle-1' })
  const saved = await db.dispatch(vehicles.saveVehicle(downloaded))
  expect(saved).toEqual(downloaded.clone({ id: 1 }))
  expect(await db.dispatch(vehicles.getVehicleByVin(1, '-1M8GDMX'))).toEqual(saved)

  await db.dispatch(vehicles.saveVehicle(downloaded.clone({ vin: null })))
  expect(await findIds(db, vehicles.getAllVehiclesForCarrier(1))).toEqual([1, 2])
  expect(await findIds(db, vehicles.getVehicleByVin(2, '1M8GDMX'))).toBeNull()
  expect(() => vehicles.saveVehicle(new Vehicle())).toThrow('vehicle.carrierId is required')
})
