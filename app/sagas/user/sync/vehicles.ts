import { needsSync } from 'app/actions/sync'
import { changeVehicle, getAllVehiclesForCarrier, keepTypedValues } from 'app/actions/vehicle'
import { deepEqual } from 'app/core/deepEqual'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { attempt } from './attempt'

const { DOWNLOAD_VEHICLES, UPLOAD_VEHICLES } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Downloads newer versions of the vehicles that the phone knows. */
export function* downloadVehicles() {
  const { getState } = yield* getServices()
  if (!getState().carrier) return
  for (const vehicle of yield* putResolve(getAllVehiclesForCarrier())) {
    yield* attempt(DOWNLOAD_VEHICLES, `download the vehicle vin=${vehicle.vin}`, () =>
      downloadVehicle(vehicle),
    )
  }
}

function* downloadVehicle(vehicle: Vehicle) {
  const { backend, getState } = yield* getServices()
  const { quirks, remoteId, version } = vehicle
  // With version 0, the backend returns the whole vehicle. That's needed if it was stored without
  // its quirks.
  const node = yield* call(() =>
    backend.getVehicleById(getAccessToken(getState()), remoteId!, quirks ? version : 0),
  )
  if (!node) return
  // Keep the ID. If the response has a corrupted one, the vehicle's data would no longer be found.
  const values = { ...Vehicle.objFromBackend(node), remoteId }
  yield* putResolve(
    changeVehicle(vehicle, latest => ({
      ...keepTypedValues(latest, values),
      quirks: latest.isDirty && latest.quirks ? latest.quirks : values.quirks,
    })),
  )
  if (vehicle.isDirty) yield* put(needsSync([UPLOAD_VEHICLES]))
}

/** Uploads the quirks that this phone has noticed. */
export function* uploadVehicles() {
  const { getState } = yield* getServices()
  if (!getState().carrier) return
  const vehicles = yield* putResolve(getAllVehiclesForCarrier())
  for (const vehicle of vehicles.filter(({ isDirty }) => isDirty)) {
    yield* attempt(UPLOAD_VEHICLES, `upload the vehicle vin=${vehicle.vin}`, () =>
      uploadVehicle(vehicle),
    )
  }
}

function* uploadVehicle(vehicle: Vehicle) {
  const { backend, getState } = yield* getServices()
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
    if (!BackendError.matchesCode(error, BackendError.StaleOperation)) throw error
    logger.info('caught stale vehicle sync')
    yield* put(needsSync([DOWNLOAD_VEHICLES]))
  }
}
