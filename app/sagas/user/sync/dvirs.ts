/*
 * Moves vehicle inspection reports between the phone and the backend. Both downloads end in store,
 * which saves the reports one by one and then puts a single action with those that were saved. A
 * saved report refers to its vehicle by local id, so the vehicle has to be on the phone first: one
 * download saves the missing ones from the same response, the other looks up or fetches the
 * vehicle in use today. Uploads take the opposite way, one action per new report.
 */
import { updateDVIRLists, uploadDVIR } from 'app/actions/vehicleInspection'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { type Carrier, DVIR, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { withoutMark } from 'app/models/vehicle/VIN'
import { MaxUserDVIRs, MaxVehicleDVIRs } from 'app/models/vehicleInspection/dvirConstants'
import { getAccessToken } from 'app/reducers/user'
import { getNewDVIRs, saveDownloadedDVIR } from 'app/services/localStorage/dvirs'
import {
  getAllVehiclesForCarrier,
  getVehicleByVin,
  saveVehicle,
} from 'app/services/localStorage/vehicles'
import { attempt } from './attempt'

const { DOWNLOAD_USER_DVIRS, DOWNLOAD_VEHICLE_DVIRS, UPLOAD_DVIRS } = SyncResources

type BackendDVIR = Parameters<typeof DVIR.fromBackend>[0]

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Downloads the driver's newest inspection reports, and their trucks if the phone doesn't know
 * them.
 */
export function* downloadUserDVIRs() {
  const { backend, db, getState } = yield* getServices()
  const { carrier, user } = getState()
  if (!carrier || !user) return
  const { dvirs, vehicles } = yield* call(() =>
    backend.getDVIRsByUser(getAccessToken(getState()), user.remoteId!, MaxUserDVIRs),
  )
  logger.debug(`received ${dvirs.length} dvirs of ${vehicles.length} vehicles`)
  const known = yield* call(() => db.dispatch(getAllVehiclesForCarrier(carrier.id!)))
  for (const data of vehicles) {
    if (known.some(({ remoteId }) => remoteId === data.id)) continue
    yield* attempt(DOWNLOAD_USER_DVIRS, `store vehicle=${data.id}`, function* () {
      const vehicle = Vehicle.fromBackend(data, carrier)
      // The saved vehicle joins the list because the reports below look up their local vehicle
      // there. It also makes the check above skip a second entry with the same id.
      known.push(yield* call(() => db.dispatch(saveVehicle(vehicle))))
    })
  }
  yield* store(DOWNLOAD_USER_DVIRS, dvirs, dvir =>
    known.find(({ remoteId }) => remoteId === dvir.vehicle.remoteId),
  )
}

/**
 * Downloads the newest reports on the truck that the driver has today, including those by others.
 */
export function* downloadVehicleDVIRs() {
  const { backend, getState } = yield* getServices()
  const { carrier } = getState()
  if (!carrier) return
  const vehicle = yield* findCurrentVehicle(carrier)
  // A vehicle that exists only on the phone has no remoteId, so there is nothing to ask the
  // backend for.
  if (!vehicle?.remoteId) {
    logger.debug('no current vehicle detected, skipping dvir sync')
    return
  }
  const { remoteId } = vehicle
  // The truck may belong to another carrier by now.
  yield* attempt(DOWNLOAD_VEHICLE_DVIRS, `download dvirs of vehicle=${remoteId}`, function* () {
    const dvirs = yield* call(() =>
      backend.getDVIRsByVehicle(getAccessToken(getState()), remoteId, MaxVehicleDVIRs),
    )
    logger.debug(`received ${dvirs.length} dvirs of vehicle=${remoteId}`)
    yield* store(DOWNLOAD_VEHICLE_DVIRS, dvirs, () => vehicle)
  })
}

/** Uploads the reports that the backend doesn't have yet. */
export function* uploadDVIRs() {
  const { db, getState } = yield* getServices()
  const dvirs = yield* call(() => db.dispatch(getNewDVIRs(getState().user!.id!)))
  for (const { id } of dvirs) {
    yield* attempt(UPLOAD_DVIRS, `upload dvir=${id}`, function* () {
      // putResolve waits for the promise of the upload, which put would not do. So the reports go
      // up one after the other, and a failure surfaces inside this attempt.
      yield* putResolve(uploadDVIR(id!))
    })
  }
}

/** Returns today's truck, or null. The log has it even if no module is connected. */
function* findCurrentVehicle(carrier: Carrier) {
  const { backend, db, getState } = yield* getServices()
  const { dailyLogs, vehicle } = getState()
  const logged = dailyLogs.today?.currentVehicle
  // If there is a log for today, it alone decides: without a remote id or VIN in it the result is
  // null, even if a connected vehicle has a VIN. The connected one counts only while today's log
  // is missing.
  const vin = dailyLogs.today ? logged?.vehicleRemoteId && logged.vehicleVin : vehicle?.vin
  if (!vin) return null
  const stored = yield* call(() => db.dispatch(getVehicleByVin(carrier.id!, vin)))
  if (stored) return stored
  const found = yield* call(() =>
    backend.getVehicleByVin(getAccessToken(getState()), withoutMark(vin)),
  )
  if (!found) {
    logger.warn(`failed to find remote vehicle for vin=${vin}`)
    return null
  }
  return yield* call(() => db.dispatch(saveVehicle(Vehicle.fromBackend(found, carrier))))
}

function* store(
  resource: string,
  dvirs: readonly BackendDVIR[],
  findVehicle: (dvir: DVIR) => Vehicle | undefined,
) {
  const { db, getState } = yield* getServices()
  const { id: userId, carrierId } = getState().user!
  const stored: DVIR[] = []
  for (const data of dvirs) {
    yield* attempt(resource, `store dvir=${data.id}`, function* () {
      const dvir = DVIR.fromBackend(data)
      // The report is filed under the user who is logged in, whoever wrote it. If no vehicle is
      // found, vehicleId is undefined and the report is still saved.
      const owned = dvir.clone({ userId, carrierId, vehicleId: findVehicle(dvir)?.id })
      stored.push(yield* call(() => db.dispatch(saveDownloadedDVIR(owned))))
    })
  }
  // The lists get what the saves returned, not the downloaded objects. This also runs if nothing
  // was stored.
  yield* put(updateDVIRLists(stored))
}
