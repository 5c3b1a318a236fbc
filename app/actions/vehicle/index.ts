import { createRecordChanger } from 'app/actions/changeRecord'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError, concernsEverything } from 'app/models/BackendError'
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
 * Makes the vehicle with the VIN the current one. Without `allowRemote` it must be known to the
 * phone; with it a vehicle that nobody knows is begun, to be completed by `syncVehicle`. The search
 * can take so long that its result is no longer wanted.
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
      // Its readings go on, also when the truck now tells the VIN that the driver had typed.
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

/** Finds a vehicle that both the phone and the back-end know, or can get to know now. */
export const getVehicleByVin =
  (vin: VIN | string): AsyncAction<Vehicle | null> =>
  async context => {
    const { db, getState } = context
    const stored = await db.dispatch(storage.getVehicleByVin(getCarrierId(getState()), `${vin}`))
    return stored && ensureRegistered(stored, context)
  }

/** The same for a stored vehicle that must not be done without: fails while it can't be registered. */
export const getRegisteredVehicle =
  (id: number): AsyncAction<Vehicle> =>
  async ({ db, dispatch }) => {
    const stored = await db.dispatch(getModel(Vehicle, id))
    assert(stored?.vin, `could not find vehicle=${id}`)
    const registered = await dispatch(getVehicleByVin(stored.vin))
    // It is stored, so that only a lost connection can have kept it from being registered.
    if (!registered) throw new BackendError(BackendError.ConnectionFailed)
    return registered
  }

/** Leaves out what can't be registered at the moment: one vehicle must not keep the others away. */
export const getAllVehiclesForCarrier = (): AsyncAction<Vehicle[]> => async context => {
  const { db, getState } = context
  const all = await db.dispatch(storage.getAllVehiclesForCarrier(getCarrierId(getState())))
  const vehicles: Vehicle[] = []
  for (const stored of all) {
    try {
      const vehicle = await ensureRegistered(stored, context)
      if (vehicle) vehicles.push(vehicle)
    } catch (error) {
      if (concernsEverything(error)) throw error
      logger.warn(
        `the back-end refuses the vehicle vin=${stored.vin}, error=${describeError(error)}`,
      )
    }
  }
  return vehicles
}

/**
 * The back-end's values for a vehicle, with what only this phone knows of what the driver typed: the
 * mark of the VIN, and a number that the office has not given it.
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

/** A vehicle keeps the number that it has. */
export const setCmvPowerUnitNumber =
  (cmvPowerUnitNumber: string): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { vehicle } = getState()
    if (!vehicle || vehicle.cmvPowerUnitNumber) return
    const numbered = vehicle.clone({ cmvPowerUnitNumber })
    logger.debug(`setCmvPowerUnitNumber: vehicle=${JSON.stringify(numbered)}`)
    dispatch(setVehicle(numbered))
  }

/** Makes a new current vehicle known to the back-end, and stores it. */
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

/** One that the driver has just typed in has no id yet. */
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

/** Uploads that run at the same time may want the same vehicle. */
async function ensureRegistered(vehicle: Vehicle, context: ActionContext) {
  if (vehicle.remoteId !== null && vehicle.version !== null) return vehicle
  return shareRegistration(context.db, vehicle.id!, async () => {
    const values = await registerVehicle(vehicle, context)
    return (
      values && context.dispatch(changeVehicle(vehicle, latest => keepTypedValues(latest, values)))
    )
  })
}

/** Gives what the back-end then has of the vehicle; null without a network. */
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

/** What the back-end has of the vehicle. */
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
