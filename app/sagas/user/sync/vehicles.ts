import { needsSync } from 'app/actions/sync'
import { getAllVehiclesForCarrier, setVehicle, skipRefusedVehicle } from 'app/actions/vehicle'
import type { StorageOperation } from 'app/core/database'
import { deepEqual } from 'app/core/deepEqual'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getModel } from 'app/services/localStorage/records'
import { saveVehicle } from 'app/services/localStorage/vehicles'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.sync.resources')

/** Takes over newer versions of the vehicles that the phone knows. */
export function* downloadVehicles() {
  const { backend, getState } = yield* getServices()
  if (!getState().carrier) return
  for (const vehicle of yield* putResolve(getAllVehiclesForCarrier())) {
    const { quirks, remoteId, version } = vehicle
    // One that was stored without its quirks is asked for whole.
    const node = yield* call(() =>
      backend.getVehicleById(getAccessToken(getState()), remoteId!, quirks ? version : 0),
    )
    if (!node) continue
    const values = Vehicle.objFromBackend(node)
    yield* putResolve(
      changeVehicle(vehicle, latest => ({
        ...values,
        quirks: latest.isDirty && latest.quirks ? latest.quirks : values.quirks,
      })),
    )
    if (vehicle.isDirty) yield* put(needsSync([SyncResources.UPLOAD_VEHICLES]))
  }
}

/** Sends the quirks that were noticed here. */
export function* uploadVehicles() {
  const { backend, getState } = yield* getServices()
  if (!getState().carrier) return
  const vehicles = yield* putResolve(getAllVehiclesForCarrier())
  for (const vehicle of vehicles.filter(({ isDirty }) => isDirty)) {
    try {
      const { version } = yield* call(() =>
        backend.updateVehicle(getAccessToken(getState()), vehicle),
      )
      yield* putResolve(
        changeVehicle(vehicle, latest => ({
          version,
          isDirty: !deepEqual(latest.quirks, vehicle.quirks),
        })),
      )
    } catch (error) {
      if (BackendError.matchesCode(error, BackendError.StaleOperation)) {
        logger.info('caught stale vehicle sync')
        yield* put(needsSync([SyncResources.DOWNLOAD_VEHICLES]))
      } else skipRefusedVehicle(vehicle, error)
    }
  }
}

/** Changes what is stored by now of the vehicle, and the current vehicle if it is that one. */
const changeVehicle =
  (
    vehicle: Vehicle,
    getChanges: (latest: Vehicle) => Parameters<Vehicle['clone']>[0],
  ): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const save: StorageOperation<Vehicle> = async tx => {
      const latest = (await tx.dispatch(getModel(Vehicle, vehicle.id!))) ?? vehicle
      return tx.dispatch(saveVehicle(latest.clone(getChanges(latest))))
    }
    const changeCurrent = async (saved: Vehicle) => {
      const current = getState().vehicle
      if (current?.remoteId !== saved.remoteId) return
      const { version, isDirty, cmvPowerUnitNumber, hasAutoIdlePD, quirks } = saved
      const changes = { version, isDirty, cmvPowerUnitNumber, hasAutoIdlePD, quirks }
      dispatch(setVehicle(current.clone(changes)))
    }
    await db.dispatch(save, { onSuccess: changeCurrent })
  }
