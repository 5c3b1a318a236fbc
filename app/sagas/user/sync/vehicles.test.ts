/*
 * Syncs vehicles with the simulated backend and checks what both sides hold afterwards. The tests
 * cover quirks that change while the office edits the vehicle or an upload is running, a vehicle
 * that is refused, and a response with a wrong ID. They replace methods of the backend client to
 * cause these situations at the right moment.
 */
import { forceSync } from 'app/actions/sync'
import { loadVehicle, updateVehicleQuirks } from 'app/actions/vehicle'
import { BackendError } from 'app/models/BackendError'
import { Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { saveVehicle } from 'app/services/localStorage/vehicles'
import { startLoggedInPhone } from 'simulation/testing/office'
import { expect, test } from 'vitest'

test('quirks of a vehicle survive changes by the office and during their upload', async () => {
  const { backend, dispatch, getState, server } = await startLoggedInPhone()
  const [vehicle] = server.db.vehicles.all()
  // Differs from the backend's VIN, so that the last check can tell whether the typed one was
  // kept.
  const typedVin = `-${vehicle.vin}`
  await dispatch(loadVehicle(typedVin, true))
  await dispatch(updateVehicleQuirks({ rpmq: 1 }))
  // Each accepted upload adds one to this version, which leads to the 8 and 9 below.
  server.db.vehicles.save({ ...vehicle, power_unit_number: 'PL-900', version: 7 })
  const { updateVehicle } = backend
  // Changes the quirks after the backend has answered, but before the phone handles the answer. If
  // the real call throws, the replacement stays in place for the next call.
  backend.updateVehicle = async (...args) => {
    const answer = await updateVehicle(...args)
    backend.updateVehicle = updateVehicle
    await dispatch(updateVehicleQuirks({ rpmq: 2 }))
    return answer
  }
  await dispatch(forceSync())
  expect(server.db.vehicles.get(vehicle.id)).toMatchObject({ quirks: { rpmq: 1 }, version: 8 })
  // The new version is taken over, but the vehicle stays dirty, because its quirks are no longer
  // those that were sent.
  expect(getState().vehicle).toMatchObject({ isDirty: true, quirks: { rpmq: 2 }, version: 8 })

  await dispatch(forceSync())
  expect(server.db.vehicles.get(vehicle.id)).toMatchObject({ quirks: { rpmq: 2 }, version: 9 })
  expect(getState().vehicle).toMatchObject({
    cmvPowerUnitNumber: 'PL-900',
    isDirty: false,
    quirks: { rpmq: 2 },
    version: 9,
    vin: typedVin,
  })
})

test('a vehicle that the backend refuses holds nothing up', async () => {
  const { backend, db, dispatch, getState, lines } = await startLoggedInPhone()
  const { carrierId } = getState().user!
  // The vehicle has no remote ID, so the sync tries to create it on the backend.
  await db.dispatch(saveVehicle(new Vehicle({ carrierId, vin: 'BROKEN' })))
  backend.createVehicle = async () => {
    throw new BackendError(BackendError.ValidationError)
  }
  await dispatch(forceSync([SyncResources.DOWNLOAD_VEHICLES]))
  expect(lines.some(line => line.includes('refuses the vehicle vin=BROKEN'))).toBe(true)
})

test('a vehicle keeps its ID, whatever a response says', async () => {
  const { backend, dispatch, getState, server } = await startLoggedInPhone()
  const [vehicle] = server.db.vehicles.all()
  await dispatch(loadVehicle(vehicle.vin, true))
  server.db.vehicles.save({ ...vehicle, version: 7 })
  const { getVehicleById } = backend
  backend.getVehicleById = async (...args) => {
    const node = await getVehicleById(...args)
    return node && { ...node, id: 'x' }
  }
  await dispatch(forceSync([SyncResources.DOWNLOAD_VEHICLES]))
  // Version 7 shows that the response was applied, and remoteId that its ID was ignored.
  expect(getState().vehicle).toMatchObject({ remoteId: vehicle.id, version: 7 })
})
