/*
 * Saves vehicles and modules in a test database and checks which records the lookups find. Each
 * test opens its own database, so IDs start at 1 and follow the order of the saves. A lookup of a
 * single record gives one ID or null, and a lookup for a whole carrier gives a list.
 */
import { Carrier } from 'app/models/profile/Carrier'
import { Device } from 'app/models/vehicle/Device'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import { saveCarrier } from './accounts'
import * as vehicles from './vehicles'

test('modules are found by carrier, name and backend ID', async () => {
  const db = await openTestDatabase()
  const uid = { productName: 'PT30', serialNumber: '7' }
  // The last module has the first one's UID but another carrier, so it becomes record 3 instead of
  // replacing record 1. The one without a carrier is record 2, which is found with null but not
  // with carrier 1.
  await saveAll(db, [
    saveCarrier(new Carrier({ remoteId: 'carrier-2' })),
    vehicles.saveDevice(new Device({ ...uid, carrierId: 1, remoteId: 'device-1' })),
    vehicles.saveDevice(new Device({ ...uid, serialNumber: '8' })),
    vehicles.saveDevice(new Device({ ...uid, carrierId: 2, remoteId: 'device-1' })),
  ])
  const cases = [
    [vehicles.getAllDevicesForCarrier(1), [1]],
    [vehicles.getDeviceByUID(null, { ...uid, serialNumber: '8' }), 2],
    [vehicles.getDeviceByUID(1, { ...uid, serialNumber: '8' }), null],
    [vehicles.getDeviceByUID(2, uid), 3],
    [vehicles.getDeviceByRemoteId(2, 'device-1'), 3],
    [vehicles.getDeviceByRemoteId(1, 'device-2'), null],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)
})

test('a vehicle from the backend replaces the stored one with the same VIN and carrier', async () => {
  const db = await openTestDatabase()
  // The lookup drops the leading mark, so both spellings of the VIN lead to record 1.
  const typed = new Vehicle({ vin: '-1M8GDMX', carrierId: 1 })
  await db.dispatch(vehicles.saveVehicle(typed))

  const downloaded = new Vehicle({ vin: '1M8GDMX', carrierId: 1, remoteId: 'vehicle-1' })
  const saved = await db.dispatch(vehicles.saveVehicle(downloaded))
  expect(saved).toEqual(downloaded.clone({ id: 1 }))
  expect(await db.dispatch(vehicles.getVehicleByVin(1, '-1M8GDMX'))).toEqual(saved)

  // In SQL, nothing equals NULL. A vehicle without a VIN therefore replaces no other and becomes
  // record 2, even with the same remote ID.
  await db.dispatch(vehicles.saveVehicle(downloaded.clone({ vin: null })))
  expect(await findIds(db, vehicles.getAllVehiclesForCarrier(1))).toEqual([1, 2])
  expect(await findIds(db, vehicles.getVehicleByVin(2, '1M8GDMX'))).toBeNull()
  // The assertion throws before there is anything to dispatch, so this needs a function and not a
  // rejected promise.
  expect(() => vehicles.saveVehicle(new Vehicle())).toThrow('vehicle.carrierId is required')
})
