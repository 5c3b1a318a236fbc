import { createRecordChanger } from 'app/actions/changeRecord'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { affectsAllRequests, BackendError } from 'app/models/BackendError'
import { Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import type { VehicleQuirks } from 'app/models/vehicle/Vehicle'
import { VIN, withoutMark } from 'app/models/vehicle/VIN'
import { getAccessToken } from 'app/reducers/user'
import { getModel } from 'app/services/localStorage/records'
import * as storage from 'app/services/localStorage/vehicles'
import type { ActionContext, AsyncAction, FunctionAction, State } from 'app/types'
import { SET_VEHICLE, UPDATE_VEHICLE_DATA, UPDATE_VEHICLE_STARTUP_DATA } from './types'

export * from './types'

const logger = getLogger('app.actions.vehicle')

type VehicleValues = Parameters<Vehicle['clone']>[0]

export function setVehicle(vehicle: Vehicle | null) {
  assert(vehicle === null || vehicle instanceof Vehicle, 'vehicle must be instance of Vehicle')
  return { type: SET_VEHICLE, vehicle }
}

export const updateVehicleData = (
  engineHours: number | null,
  vehicleMiles: number | null,
  tripEngineHours: number | null,
  tripVehicleMiles: number | null,
) => ({ type: UPDATE_VEHICLE_DATA, engineHours, vehicleMiles, tripEngineHours, tripVehicleMiles })

export const updateVehicleStartupData = (
  startTime: Temporal.Instant | null,
  startOdometer: number | null,
  startHours: number | null,
) => ({ type: UPDATE_VEHICLE_STARTUP_DATA, startTime, startOdometer, startHours })

export const changeVehicle = createRecordChanger<Vehicle>({
  save: storage.saveVehicle,
  findCopy: ({ vehicle: current }, vehicle) =>
    current && isSameVehicle(current, vehicle) ? current : null,
  setCopy: setVehicle,
})

/**
 * Makes the vehicle with this VIN the current one. Without `allowRemote`, the phone must already
 * know the vehicle. With `allowRemote`, the backend is searched, too. If it doesn't know the
 * vehicle either, a new one is created, which `syncVehicle` completes. If `isWanted` returns false
 * after the search, the result is dropped.
 */
export const loadVehicle =
  (vin: VIN | string | null, allowRemote = false, isWanted = () => true): AsyncAction =>
  async ({ dispatch, getState }) => {
    const wanted = vin instanceof VIN ? vin : new VIN(vin ?? '')
    if (!wanted.toStringNoDash()) {
      logger.debug('loadVehicle: vin is unknown')
      dispatch(setVehicle(null))
      return
    }
    const current = getState().vehicle
    if (current?.vin && withoutMark(current.vin) === wanted.toStringNoDash()) {
      // Keep the vehicle with its readings, even if the truck now reports the VIN that the driver
      // had typed.
      if (!wanted.equals(new VIN(current.vin)))
        dispatch(setVehicle(current.clone({ vin: `${wanted}` })))
      return
    }

    const known = await dispatch(getVehicleByVin(wanted))
    const found = known ?? (allowRemote ? await dispatch(fetchOrBeginVehicle(wanted)) : null)
    const vehicle = found && wanted.userSupplied ? found.clone({ vin: `${wanted}` }) : found
    logger.debug(`loadVehicle: vehicle=${JSON.stringify(vehicle)}`)
    if (isWanted()) dispatch(setVehicle(vehicle))
  }

/**
 * Returns the phone's vehicle with this VIN, and registers it with the backend if necessary.
 * Returns null if the phone doesn't know the vehicle, or can't reach the backend to register it.
 */
export const getVehicleByVin =
  (vin: VIN | string): AsyncAction<Vehicle | null> =>
  async context => {
    const { db, getState } = context
    const stored = await db.dispatch(storage.getVehicleByVin(getCarrierId(getState()), `${vin}`))
    return stored && ensureRegistered(stored, context)
  }

/** Returns a stored vehicle that the caller can't do without. Throws if it can't be registered. */
export const getRegisteredVehicle =
  (id: number): AsyncAction<Vehicle> =>
  async ({ db, dispatch }) => {
    const stored = await db.dispatch(getModel(Vehicle, id))
    assert(stored?.vin, `could not find vehicle=${id}`)
    const registered = await dispatch(getVehicleByVin(stored.vin))
    // The vehicle is stored, so only a lost connection can have prevented its registration.
    if (!registered) throw new BackendError(BackendError.ConnectionFailed)
    return registered
  }

/**
 * Returns the carrier's vehicles on this phone. Vehicles that can't be registered right now are
 * left out, so that they don't block the others.
 */
export const getAllVehiclesForCarrier = (): AsyncAction<Vehicle[]> => async context => {
  const { db, getState } = context
  const all = await db.dispatch(storage.getAllVehiclesForCarrier(getCarrierId(getState())))
  const vehicles: Vehicle[] = []
  for (const stored of all) {
    try {
      const vehicle = await ensureRegistered(stored, context)
      if (vehicle) vehicles.push(vehicle)
    } catch (error) {
      if (affectsAllRequests(error)) throw error
      logger.warn(
        `the back-end refuses the vehicle vin=${stored.vin}, error=${describeError(error)}`,
      )
    }
  }
  return vehicles
}

/**
 * Returns the backend's values for a vehicle, plus what only this phone knows: the mark of a VIN
 * that the driver typed, and a typed power unit number if the backend has none.
 */
export function keepTypedValues(
  { cmvPowerUnitNumber, vin }: Vehicle,
  values: VehicleValues,
): VehicleValues {
  return {
    ...values,
    ...(!values.cmvPowerUnitNumber && { cmvPowerUnitNumber }),
    ...(vin && withoutMark(vin) === values.vin && { vin }),
  }
}

/** Sets the power unit number of the current vehicle, unless it already has one. */
export const setCmvPowerUnitNumber =
  (cmvPowerUnitNumber: string): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { vehicle } = getState()
    if (!vehicle || vehicle.cmvPowerUnitNumber) return
    const numbered = vehicle.clone({ cmvPowerUnitNumber })
    logger.debug(`setCmvPowerUnitNumber: vehicle=${JSON.stringify(numbered)}`)
    dispatch(setVehicle(numbered))
  }

/** Registers the current vehicle with the backend if it is new, and stores it. */
export const syncVehicle = (): AsyncAction => async context => {
  const { vehicle } = context.getState()
  if (!vehicle || vehicle.remoteId) return
  const values = await createVehicle(vehicle, context).catch(error => {
    if (!BackendError.matchesCode(error, BackendError.NodeAlreadyExists)) throw error
    return findValues(vehicle, context)
  })
  if (values) await context.dispatch(changeVehicle(vehicle, () => values))
}

export const updateVehicleQuirks =
  (changes: VehicleQuirks): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { vehicle } = getState()
    assert(vehicle, 'no current vehicle')
    await dispatch(
      changeVehicle(vehicle, ({ quirks }) => ({
        quirks: { ...quirks, ...changes },
        isDirty: true,
      })),
    )
    dispatch(lazySync([SyncResources.UPLOAD_VEHICLES]))
  }

/**
 * Compares the VINs if one of the vehicles has no ID yet, because the driver has just typed it in.
 */
const isSameVehicle = (a: Vehicle, b: Vehicle) =>
  a.id !== null && b.id !== null ? a.id === b.id : a.vin === b.vin

const fetchOrBeginVehicle =
  (vin: VIN): AsyncAction<Vehicle> =>
  async ({ backend, db, getState }) => {
    const { carrier } = getState()
    assert(carrier, 'the driver has no carrier')
    const found = await backend.getVehicleByVin(getAccessToken(getState()), vin.toStringNoDash())
    if (found) return db.dispatch(storage.saveVehicle(Vehicle.fromBackend(found, carrier)))
    return new Vehicle({
      carrierId: carrier.id,
      vin: `${vin}`,
      cmvPowerUnitNumber: '',
      hasAutoIdlePD: false,
      quirks: {},
    })
  }

const shareRegistration = shareWork<number, Vehicle | null>()

/**
 * Registers the vehicle with the backend if necessary. Uploads that need the same vehicle at the
 * same time share the request.
 */
async function ensureRegistered(vehicle: Vehicle, context: ActionContext) {
  if (vehicle.remoteId !== null && vehicle.version !== null) return vehicle
  return shareRegistration(context.db, vehicle.id!, async () => {
    const values = await registerVehicle(vehicle, context)
    return (
      values && context.dispatch(changeVehicle(vehicle, latest => keepTypedValues(latest, values)))
    )
  })
}

/**
 * Returns the backend's values for the vehicle, which is created there if necessary. Returns null
 * if the backend can't be reached.
 */
async function registerVehicle(vehicle: Vehicle, context: ActionContext) {
  try {
    const known = await findValues(vehicle, context)
    if (known) return known
    const cmvPowerUnitNumber = vehicle.cmvPowerUnitNumber || generatePowerUnitNumber()
    const created = await createVehicle(vehicle.clone({ cmvPowerUnitNumber }), context)
    return { ...created, cmvPowerUnitNumber }
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
    return null
  }
}

async function createVehicle(vehicle: Vehicle, { backend, getState }: ActionContext) {
  const { id, version } = await backend.createVehicle(getAccessToken(getState()), vehicle)
  return { remoteId: id, version }
}

/** Returns the backend's values for the vehicle. */
async function findValues({ vin }: Vehicle, { backend, getState }: ActionContext) {
  const plainVin = new VIN(vin ?? '').toStringNoDash()
  const found = await backend.getVehicleByVin(getAccessToken(getState()), plainVin)
  return found && Vehicle.objFromBackend(found)
}

const generatePowerUnitNumber = () => `KOVA ${100 + Math.floor(Math.random() * 900)}`

function getCarrierId({ user }: State) {
  assert(user?.carrierId, 'the driver has no carrier')
  return user.carrierId
}
