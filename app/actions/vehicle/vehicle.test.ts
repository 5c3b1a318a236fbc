/*
 * Runs the vehicle actions on a simulated phone and checks the state, the phone's database and the
 * backend. The tests cover typed vehicles, registration after a lost connection, and changes that
 * overlap with a save. Each test starts its own phone, so they share only the VIN constant.
 */
import { RawData, Vehicle } from 'app/models/ModelRegistry'
import { findModels } from 'app/services/localStorage/queries'
import { saveVehicle } from 'app/services/localStorage/vehicles'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test } from 'vitest'
import {
  getAllVehiclesForCarrier,
  loadVehicle,
  setCmvPowerUnitNumber,
  setVehicle,
  syncVehicle,
  UPDATE_VEHICLE_SPEED,
  updateVehicleData,
  updateVehicleQuirks,
  VEHICLE_ENGINE_STARTED,
  VEHICLE_STARTED_MOVING,
} from '.'

const NEW_VIN = '1M8GDM9AXKP042788'

test('the driver can enter a vehicle that neither phone nor backend knows', async () => {
  const { db, dispatch, getState } = await startPhoneWithDriver()
  // The filter uses the plain VIN and still finds the typed vehicle later, so the stored VIN has
  // no mark.
  const getStored = () => db.dispatch(findModels(Vehicle).filter('vin = @vin', [NEW_VIN]))
  await dispatch(loadVehicle(NEW_VIN))
  expect(getState().vehicle).toBeNull()

  // The leading dash marks a VIN that the driver typed.
  await dispatch(loadVehicle(`-${NEW_VIN}`, true))
  dispatch(setCmvPowerUnitNumber('T-9'))
  // Has no effect, since the first number is already set. The checks below expect `T-9`.
  dispatch(setCmvPowerUnitNumber('T-10'))
  // Until it is synced or changed, the new vehicle exists only in the state.
  expect(await getStored()).toEqual([])
  // At the same time, the module reports how it counts the engine speed.
  await Promise.all([dispatch(syncVehicle()), dispatch(updateVehicleQuirks({ rpmq: 3 }))])
  const current = getState().vehicle!
  expect(current).toMatchObject({
    vin: `-${NEW_VIN}`,
    cmvPowerUnitNumber: 'T-9',
    quirks: { rpmq: 3 },
  })
  expect(current.remoteId).toBeTruthy()
  // The two overlapping saves must end in a single record.
  expect(await getStored()).toMatchObject([{ id: current.id, remoteId: current.remoteId }])
  expect(getState().sync.resources).toContain('UPLOADS/VEHICLES')

  // With the vehicle still current, `loadVehicle` would return early and never read the database.
  dispatch(setVehicle(null))
  await dispatch(loadVehicle(NEW_VIN))
  expect(getState().vehicle).toMatchObject({ id: current.id, vin: NEW_VIN })
})

test('vehicles on the phone are registered once it is online', async () => {
  const { backend, db, dispatch, getState } = await startPhoneWithDriver()
  const { accessToken, carrierId } = getState().user!
  const [known] = await backend.vehicleSearch(accessToken!, '', getState().carrier!)
  // One vehicle is known to the backend and one isn't, so both ways of registering are covered.
  for (const vin of [known.vin, NEW_VIN]) {
    await db.dispatch(saveVehicle(new Vehicle({ carrierId, vin, quirks: {} })))
  }
  backend.simulateConnectionFailed = true
  // Vehicles that can't be registered are left out, and the call itself doesn't fail.
  expect(await dispatch(getAllVehiclesForCarrier())).toEqual([])
  await dispatch(loadVehicle(NEW_VIN))
  expect(getState().vehicle).toBeNull()
  // With `allowRemote`, the search in the backend follows, and its failure reaches the caller.
  await expect(dispatch(loadVehicle(NEW_VIN, true))).rejects.toMatchObject({
    code: 'ConnectionFailed',
  })

  backend.simulateConnectionFailed = false
  const vehicles = await dispatch(getAllVehiclesForCarrier())
  // The known vehicle takes over the backend's number. The other gets a generated one from 100 to
  // 999: a random value of 0.5 gives 100 + 450 = 550.
  expect(vehicles).toMatchObject([
    { remoteId: known.id, cmvPowerUnitNumber: known.power_unit_number },
    { vin: NEW_VIN, cmvPowerUnitNumber: expect.stringMatching(/^KOVA [1-9]\d\d$/) },
  ])
  expect(await backend.getVehicleByVin(accessToken!, NEW_VIN)).toMatchObject({
    id: vehicles[1].remoteId,
    power_unit_number: vehicles[1].cmvPowerUnitNumber,
  })
})

test('a typed vehicle that a sync has registered stays registered', async () => {
  const { backend, db, dispatch, getState } = await startPhoneWithDriver()
  await dispatch(loadVehicle(`-${NEW_VIN}`, true))
  dispatch(setCmvPowerUnitNumber('T-9'))
  // Stores the vehicle before it is registered, so that `getAllVehiclesForCarrier` can find it
  // below.
  await dispatch(updateVehicleQuirks({ rpmq: 1 }))
  backend.simulateConnectionFailed = true
  await expect(dispatch(syncVehicle())).rejects.toMatchObject({ code: 'ConnectionFailed' })

  backend.simulateConnectionFailed = false
  // Registers the stored vehicle and updates the current one, too. Without that, the next change
  // would save a vehicle without its `remoteId`.
  const [{ remoteId }] = await dispatch(getAllVehiclesForCarrier())
  await dispatch(updateVehicleQuirks({ rpmq: 2 }))
  expect(getState().vehicle).toMatchObject({ remoteId, vin: `-${NEW_VIN}` })
  const stored = await db.dispatch(findModels(Vehicle))
  expect(stored).toMatchObject([{ remoteId, cmvPowerUnitNumber: 'T-9', quirks: { rpmq: 2 } }])
})

test('the readings of the current vehicle keep updating while it is saved', async () => {
  const { dispatch, getState } = await startPhoneWithDriver()
  dispatch({ type: UPDATE_VEHICLE_SPEED, speed: 20 })
  expect(getState().vehicle).toBeNull()

  const { carrierId } = getState().user!
  dispatch(setVehicle(new Vehicle({ carrierId, vin: NEW_VIN, quirks: { old: 1 } })))
  const time = Temporal.Instant.from('2024-03-10T12:00:00Z')
  // Not awaited, so that the readings below arrive while the save is under way.
  const saving = dispatch(updateVehicleQuirks({ rpmq: 1 }))
  const record = new RawData({ time, odometer: 1000.5, engineHours: 70 })
  dispatch({ type: VEHICLE_ENGINE_STARTED, record })
  dispatch({ type: VEHICLE_STARTED_MOVING, record })
  dispatch(updateVehicleData(71, 625, 1, 3.5))
  await saving
  // The end of the save must not bring back older readings: `startHours` stays 70 from the record,
  // and `engineHours` stays 71 from the later update.
  expect(getState().vehicle).toMatchObject({
    quirks: { old: 1, rpmq: 1 },
    isDirty: true,
    isEngineRunning: true,
    isInMotion: true,
    startTime: time,
    startOdometer: 1000.5,
    startHours: 70,
    engineHours: 71,
    vehicleMiles: 625,
    tripEngineHours: 1,
    tripVehicleMiles: 3.5,
  })
})
