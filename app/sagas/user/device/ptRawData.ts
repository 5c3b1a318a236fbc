import {
  beginSync,
  END_CONNECT,
  NEW_STORED_RECORD,
  POSTPONE_SYNC,
  STOP_TAKING_RECORDS,
  syncComplete,
  updateDeviceInfo,
} from 'app/actions/device'
import { DISCONNECT } from 'app/actions/eld/types'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { type ActionWith, isOfType } from 'app/core/store'
import {
  actionChannel,
  type Channel,
  delay,
  flush,
  getServices,
  put,
  putResolve,
  race,
  rethrowInterrupt,
  shield,
  take,
} from 'app/core/tasks'
import { formatInstant } from 'app/core/time/instant'
import type { Device, RawData, Vehicle } from 'app/models/ModelRegistry'
import { isProven, isSettled, type ModuleClock } from 'app/models/vehicle/moduleClock'
import type { AsyncAction } from 'app/types'
import { retryUntilStored } from '../retryUntilStored'
import { type Findings, retrace } from './retrace'
import { endRecordTransfer, startRecordTransfer } from './unfinishedTransfer'
import { writeEvents } from './writeEvents'

const logger = getLogger('app.sagas.user.device')

const checkMs = 1000

/** A transfer of records that a module has stored to the phone. */
export interface RecordTransfer {
  device: Device
  clock: ModuleClock
  vehicle: Vehicle | null
  /** When the phone took over the recording from the module, by the phone's own clock. */
  beganAt: Temporal.Instant
  /** When a lost connection stopped the phone's own recording of the same drive. */
  disconnectTime: Temporal.Instant | null
  /** Records from a previous transfer that was cut short because the app ended. */
  earlierRecords: readonly RawData[]
  records: RawData[]
}

/**
 * Requests the records that the module stored while no phone was connected, and records the events
 * that they show. After a short connection loss, they fill the gap in the phone's own recording.
 * `isLate` means that this connection has already transferred some of the records.
 */
export function* ptRawData(
  reconnected: { disconnectTime: Temporal.Instant } | null,
  isLate = false,
) {
  const { getState } = yield* getServices()
  const { connectedTo: device, moduleClock } = getState().device
  if (!device) return
  const disconnectTime = reconnected?.disconnectTime ?? null
  if (disconnectTime)
    logger.debug(`ptRawData reconnected: disconnectTime=${formatInstant(disconnectTime)}`)
  const { vehicle } = getState()
  const recordTransfer: RecordTransfer = {
    device,
    clock: moduleClock,
    vehicle,
    beganAt: (isLate && device.connectedAt) || Temporal.Now.instant(),
    disconnectTime,
    earlierRecords: [],
    records: [],
  }
  const actions = yield* actionChannel([NEW_STORED_RECORD, END_CONNECT, DISCONNECT])
  let isRecorded = false
  try {
    recordTransfer.earlierRecords = (yield* retryUntilStored(startRecordTransfer(device))) ?? []
    yield* takeRecords(recordTransfer, actions)
    yield* recordTransferredEvents(recordTransfer, retryUntilStored)
    isRecorded = true
  } finally {
    yield* shield(function* finish() {
      try {
        for (const action of yield* flush(actions)) {
          if (isOfType(action, NEW_STORED_RECORD)) recordTransfer.records.push(action.record)
          // The module hasn't been asked for its records on the new connection yet.
          else if (isOfType(action, END_CONNECT) && action.success)
            yield* put({ type: POSTPONE_SYNC })
        }
        // If the module's clock is still in doubt, the records wait for the next transfer.
        if (!isRecorded && isSettled(recordTransfer.clock))
          yield* recordTransferredEvents(recordTransfer, putResolve)
      } catch (error) {
        // Don't rethrow, or the driver couldn't log out while the phone's storage is full. The next
        // transfer starts with these records.
        logger.error(`failed to record a hand-over, error=${describeError(error)}`)
      }
      yield* put(syncComplete())
    })
  }
}

/** Collects records until the module has no more, or until the remaining ones have to wait. */
function* takeRecords(recordTransfer: RecordTransfer, actions: Channel<ActionWith<unknown>>) {
  const { devices, getState } = yield* getServices()
  const { device } = recordTransfer
  try {
    yield* put(beginSync())
    while (true) {
      const { action } = yield* race({ action: take(actions), pause: delay(checkMs) })
      recordTransfer.vehicle = getState().vehicle ?? recordTransfer.vehicle
      const { connectedTo, isSyncPostponed, moduleClock } = getState().device
      if (connectedTo?.uid === device.uid && isSettled(moduleClock))
        recordTransfer.clock = moduleClock
      if (!action) {
        if (isSyncPostponed && isProven(moduleClock)) {
          yield* put(beginSync())
          continue
        }
        // Wait for a lost module, because it may come back. Don't wait for a module to find out the
        // time, because that may take hours.
        const isOver =
          devices.getAdaptor(device) && (isSyncPostponed || !devices.getIsSyncing(device))
        if (isOver && isSettled(recordTransfer.clock)) return
      } else if (isOfType(action, NEW_STORED_RECORD)) {
        recordTransfer.records.push(action.record)
      } else if (isOfType(action, END_CONNECT)) {
        if (!action.success || action.dev.uid !== device.uid) continue
        // The module has forgotten the request for its records, so repeat it.
        recordTransfer.beganAt = Temporal.Now.instant()
        yield* put(beginSync())
      } else return
    }
  } finally {
    yield* put({ type: STOP_TAKING_RECORDS })
  }
}

/** Records the events of a transfer. `store` decides how long to retry. */
function* recordTransferredEvents(
  recordTransfer: RecordTransfer,
  store: (action: AsyncAction<unknown>) => Generator<unknown, unknown>,
) {
  const { getState } = yield* getServices()
  const { device } = recordTransfer
  // A new module has stored other drivers' records, so ignore them.
  const isNew = device.deviceInfo?.isNewDevice
  const findings = isNew ? null : yield* tryToRetrace(recordTransfer)
  yield* store(
    findings
      ? writeEvents(recordTransfer, findings)
      : ({ db }) => db.dispatch(endRecordTransfer(device)),
  )
  if (isNew && getState().device.connectedTo?.uid === device.uid)
    yield* store(updateDeviceInfo({ isNewDevice: undefined }))
}

/**
 * Returns null if the records can't be interpreted. Don't rethrow, or every connection would fail
 * on the same records again.
 */
function* tryToRetrace(recordTransfer: RecordTransfer): Generator<unknown, Findings | null> {
  try {
    return yield* retrace(recordTransfer)
  } catch (error) {
    rethrowInterrupt(error)
    logger.error(`cannot retrace what a module stored, error=${describeError(error)}`)
    return null
  }
}
