import { lazySync } from 'app/actions/sync'
import { updateVehicleQuirks } from 'app/actions/vehicle'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { withLogTime } from 'app/models/log/logClock'
import type { Device, RawData } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { isBeforeLink, isFromFuture, isProven } from 'app/models/vehicle/moduleClock'
import { minRunningRpm } from 'app/models/vehicle/motion'
import { earliestRecordMs, RawDataType } from 'app/models/vehicle/RawData'
import { saveRawData } from 'app/services/localStorage/rawData'
import type { AsyncAction, State } from 'app/types'
import { NEW_STORED_RECORD, NEW_STREAMED_RECORD, POSTPONE_SYNC, SAVE_RECORD } from './types'

const logger = getLogger('app.actions.device')

/** How often to store a regular record while the truck is parked. */
const stationaryIntervalMs = 60_000

/**
 * Publishes a live record from the connected module, and requests its storage if it's worth
 * keeping.
 */
export const newStreamedRecord =
  (streamed: RawData): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectedTo, lastSavedRecord } = getState().device
    if (!connectedTo) return
    const record = addOrigin(streamed, connectedTo, getState())
    dispatch({ type: NEW_STREAMED_RECORD, record })
    const isWanted = getState().vehicle?.isInMotion || isWorthReporting(record, lastSavedRecord)
    if (isWanted && isStorable(record)) dispatch({ type: SAVE_RECORD, record, isLive: true })
    await dispatch(countEngineSpeed(connectedTo, record))
  }

/** Handles a record that a module had stored, or that the phone has created on its behalf. */
export const newStoredRecord =
  (stored: RawData, from?: Device): AsyncAction =>
  async ({ dispatch, getState }) => {
    const device = from ?? getState().device.connectedTo
    if (!device) return
    const record = addOrigin(stored, device, getState())
    const { isTakingRecords, moduleClock } = getState().device
    const isUnclear = isFromFuture(record) && !isProven(moduleClock)
    // A module also stores records if a working connection is silent for a moment. These aren't
    // late, because the phone has recorded the same events itself.
    const isLate = !isTakingRecords && isBeforeLink(moduleClock, record, device)
    // The module keeps a record that isn't acknowledged.
    if (record.ackRequired && (isUnclear || isLate)) {
      dispatch({ type: POSTPONE_SYNC })
      return
    }
    // Drop a record that is still in the future. Even if the module's clock is right by now, the
    // record's real time is unknown.
    const isKept = !isFromFuture(withLogTime(moduleClock, record))
    if (isKept) dispatch({ type: NEW_STORED_RECORD, record })
    if (isKept && isStorable(record)) dispatch({ type: SAVE_RECORD, record, isLive: false })
    else if (record.ackRequired) await dispatch(ackStoredRecord(record))
  }

/** Stores records. Only then may the module delete its own copies. */
export const saveRecords =
  (records: readonly RawData[]): AsyncAction =>
  async ({ db, dispatch }) => {
    await db.dispatch(saveRawData(records))
    dispatch(lazySync([SyncResources.UPLOAD_RAW_DATA]))
    for (const record of records) if (record.ackRequired) void dispatch(ackStoredRecord(record))
  }

/** Lets the module delete a record. The module only transfers the next record after that. */
const ackStoredRecord =
  ({ deviceId, seqGen, seqNo }: RawData): AsyncAction =>
  async ({ devices, getState }) => {
    const { connectedTo } = getState().device
    // Another module may have a record with the same number.
    if (!connectedTo || connectedTo.id !== deviceId) {
      logger.error('ackStoredRecord called when not connected to a device')
      return
    }
    try {
      await devices.ackStoredRecord(connectedTo, seqGen!, seqNo!)
    } catch (error) {
      // The module keeps the record and transfers it again.
      logger.warn(`failed to acknowledge record=${seqNo}, error=${describeError(error)}`)
    }
  }

/**
 * Counts the records with and without an engine speed while the engine must be running. Some trucks
 * don't report the engine speed, which is needed to interpret a module's stored records. The count
 * shows which trucks these are.
 */
const countEngineSpeed =
  (device: Device, { rpm, speed }: RawData): AsyncAction =>
  async ({ devices, dispatch, getState }) => {
    const { vehicle } = getState()
    if (!vehicle || vehicle.id === null) return
    if (!devices.getAdaptor(device)?.keepsRecords) return
    const stored = vehicle.quirks?.rpmq
    let rpmq = stored ?? 0
    if (rpm && rpm > minRunningRpm && rpmq < 40) rpmq += 1
    else if (!rpm && speed && speed > 0 && rpmq > -20) rpmq -= 1
    if (rpmq !== stored) await dispatch(updateVehicleQuirks({ rpmq }))
  }

const addOrigin = (record: RawData, { id: deviceId }: Device, { vehicle }: State) =>
  record.clone({ deviceId, vehicleId: vehicle?.id ?? null })

const isStorable = ({ deviceId, time }: RawData) =>
  deviceId !== null && time !== null && time.epochMilliseconds > earliestRecordMs

/**
 * Returns false if the record only repeats, within `stationaryIntervalMs`, that the truck is
 * parked.
 */
function isWorthReporting(record: RawData, last: RawData | null) {
  if (!last || !isStationary(record) || !isStationary(last)) return true
  return Math.abs(getTime(record) - getTime(last)) >= stationaryIntervalMs
}

const isStationary = ({ type, inMotion, speed }: RawData) =>
  type === RawDataType.Partial && !inMotion && !(speed && speed > 0)

const getTime = ({ time }: RawData) => time?.epochMilliseconds ?? 0
