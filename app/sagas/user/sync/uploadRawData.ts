/*
 * Sends the stored raw records of the carrier's devices to the backend in batches, and then
 * deletes old ones. Devices are handled one after the other. For each, the upload comes first,
 * because it returns the last uploaded ID, which limits the deletion. Progress is kept in appState
 * as one object per carrier that maps device IDs to record IDs, so a later run continues where the
 * last one stopped.
 */
import { getDeviceRemoteId } from 'app/actions/device'
import { retrySync } from 'app/actions/sync'
import { getAllVehiclesForCarrier } from 'app/actions/vehicle'
import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices, put, putResolve, shield } from 'app/core/tasks'
import type { Device } from 'app/models/ModelRegistry'
import { RawData } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { isBackingOff } from 'app/reducers/sync'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteRawDataBefore, getRawDataRecordsSinceId } from 'app/services/localStorage/rawData'
import { getAllDevicesForCarrier } from 'app/services/localStorage/vehicles'
import { attempt } from './attempt'
import { yieldToWaiters } from './turns'

/**
 * Derived from the signature of toBackendRow, so that the type checker notices if the maps built
 * here no longer fit.
 */
type KnownRecords = Parameters<RawData['toBackendRow']>[1]

const { UPLOAD_RAW_DATA } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Ten full steps of readAtOnce add up to exactly this size. With 1050, readBatch would go on to
 * 1100 rows.
 */
const batchSize = 1000
/** Records are read in small steps, so that the phone stays responsive. */
const readAtOnce = 100
const deletedAtOnce = 1000
/**
 * This is 336 hours. An Instant can't subtract days.
 */
const keptHours = 14 * 24

// The module is sent once for all rows.
const fieldNames = RawData.backendFieldNames.filter(name => name !== 'deviceId')
/**
 * The backend gets these names once and then rows of bare values. Both follow the order of
 * fieldNames, so a value would end up under the wrong name if they came from different lists.
 */
const serializedNames = fieldNames.map(name => RawData.fields[name].serializedName)

/** Uploads the records of the ELD modules, and deletes old ones that were uploaded. */
export function* uploadDeviceRawData() {
  const { db, getState } = yield* getServices()
  const { carrier, sync } = getState()
  if (!carrier) return
  // Only an automatic sync waits here. Any other tries the upload even during the back-off.
  if (sync.isAutomatic && isBackingOff(sync, UPLOAD_RAW_DATA, Temporal.Now.instant())) {
    // Each new record marks the resource again, even while it backs off.
    yield* put(retrySync([UPLOAD_RAW_DATA], 'waiting'))
    return
  }
  const devices = yield* call(() => db.dispatch(getAllDevicesForCarrier(carrier.id!)))
  const vehicles = yield* putResolve(getAllVehiclesForCarrier())
  const known = {
    devicesById: new Map(devices.map(device => [device.id!, device])),
    vehiclesById: new Map(vehicles.map(vehicle => [vehicle.id!, vehicle])),
  }
  // Each device gets its own attempt, so that a refusal of one doesn't keep the later ones from
  // uploading.
  for (const device of devices) {
    const purpose = `upload the raw data of device=${device.id}`
    yield* attempt(UPLOAD_RAW_DATA, purpose, () => uploadFrom(device, known))
  }
}

function* uploadFrom(device: Device, known: KnownRecords) {
  const { id, productName, serialNumber } = device
  const remoteId = yield* putResolve(getDeviceRemoteId(device))
  // Returning here also skips the deletion, so the records stay until the device has a remote ID.
  if (!remoteId) {
    logger.error(`could not find remoteId for device=${id} ${productName} ${serialNumber}`)
    return
  }
  const lastId = yield* uploadBatches(id!, remoteId, known)
  yield* deleteOldRecords(id!, lastId)
}

/** Returns the ID of the last record that the backend has. */
function* uploadBatches(deviceId: number, remoteId: string, known: KnownRecords) {
  const { backend, db, getState } = yield* getServices()
  const key = `rawDataSync:${getState().carrier!.id!}` as const
  while (true) {
    // Read again in each round, because all devices share this object and the write below replaces
    // it as a whole.
    const marks = (yield* call(() => db.dispatch(getAppState(key)))) ?? {}
    const mark = marks[deviceId] ?? null
    const { rows, lastId } = yield* readBatch(deviceId, mark ?? 0, known)
    // The old mark is returned even if nothing is new, so that records which have become too old
    // since the last upload are still deleted.
    if (rows.length === 0) return mark
    logger.debug(`uploading ${rows.length} raw data records of device=${deviceId}`)
    yield* call(() =>
      backend.uploadRawData(getAccessToken(getState()), remoteId, serializedNames, rows),
    )
    // Stored only after the backend has accepted the batch. If the upload throws, the next run
    // sends the same records again instead of skipping them.
    yield* shield(() => db.dispatch(setAppState(key, { ...marks, [deviceId]: lastId })))
    // A short batch means that the records ran out. With exactly 1000 records, a second round
    // finds no rows and returns the mark.
    if (rows.length < batchSize) return lastId
    yield* yieldToWaiters(UPLOAD_RAW_DATA)
  }
}

function* readBatch(deviceId: number, sinceId: number, known: KnownRecords) {
  const { db } = yield* getServices()
  const rows: unknown[][] = []
  let lastId = sinceId
  while (rows.length < batchSize) {
    const records = yield* call(() =>
      db.dispatch(getRawDataRecordsSinceId(deviceId, lastId, readAtOnce)),
    )
    if (records.length === 0) break
    rows.push(...(yield* mapInSlices(records, record => record.toBackendRow(fieldNames, known))))
    // The next step reads on from here. Without this, each step would fetch the same records
    // again.
    lastId = records.at(-1)!.id!
  }
  return { rows, lastId }
}

function* deleteOldRecords(deviceId: number, lastId: number | null) {
  const { db } = yield* getServices()
  // Fixed before the loop, so that the limit doesn't move while records are deleted.
  const maxTime = Temporal.Now.instant().subtract({ hours: keptHours })
  let [deleted, total] = [0, 0]
  do {
    deleted = yield* call(() =>
      db.dispatch(deleteRawDataBefore(deviceId, lastId, maxTime, deletedAtOnce)),
    )
    // A full round may have left more behind. For example, 2300 old records take rounds of 1000,
    // 1000 and 300.
    total += deleted
  } while (deleted === deletedAtOnce)
  if (total > 0) logger.debug(`deleted ${total} old raw data records of device=${deviceId}`)
}
