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
  call,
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
import { putUntilStored } from '../putUntilStored'
import { type Findings, retrace } from './retrace'
import { beginHandOver, endHandOver } from './unfinishedHandOver'
import { writeEvents } from './writeEvents'

const logger = getLogger('app.sagas.user.device')

const checkMs = 1000

/** What a module had stored and hands over to the phone. */
export interface HandOver {
  device: Device
  clock: ModuleClock
  vehicle: Vehicle | null
  /** From when on the phone has recorded by itself, by its own clock. */
  beganAt: Temporal.Instant
  /** When the phone stopped to record the same drive by itself. */
  disconnectTime: Temporal.Instant | null
  /** Those of a hand-over that the end of the application cut short. */
  earlierRecords: readonly RawData[]
  records: RawData[]
}

/**
 * Has the connected module hand over what it stored while no phone listened, and records what that
 * tells. After a short loss of the link it fills the gap in the driver's own recording. `isLate` when
 * a link has brought some of it before.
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
  const handOver: HandOver = {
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
    handOver.earlierRecords = (yield* putUntilStored(beginHandOver(device))) ?? []
    yield* takeRecords(handOver, actions)
    yield* recordHandOver(handOver, putUntilStored)
    isRecorded = true
  } finally {
    yield* shield(function* finish() {
      try {
        for (const action of yield* flush(actions)) {
          if (isOfType(action, NEW_STORED_RECORD)) handOver.records.push(action.record)
          // On its new link nobody has asked the module yet.
          else if (isOfType(action, END_CONNECT) && action.success)
            yield* put({ type: POSTPONE_SYNC })
        }
        // Without a right time the records wait for the next run.
        if (!isRecorded && isSettled(handOver.clock)) yield* recordHandOver(handOver, putResolve)
      } catch (error) {
        // Nobody could log out of a full phone otherwise. The next run begins with these records.
        logger.error(`failed to record a hand-over, error=${describeError(error)}`)
      }
      yield* put(syncComplete())
    })
  }
}

/** Until the module has no more of them, or none that can be judged now. */
function* takeRecords(handOver: HandOver, actions: Channel<ActionWith<unknown>>) {
  const { devices, getState } = yield* getServices()
  const { device } = handOver
  try {
    yield* put(beginSync())
    while (true) {
      const { action } = yield* race({ action: take(actions), pause: delay(checkMs) })
      handOver.vehicle = getState().vehicle ?? handOver.vehicle
      const { connectedTo, isSyncPostponed, moduleClock } = getState().device
      if (connectedTo?.uid === device.uid && isSettled(moduleClock)) handOver.clock = moduleClock
      if (!action) {
        if (isSyncPostponed && isProven(moduleClock)) {
          yield* put(beginSync())
          continue
        }
        // A module that is lost may come back. One without the time may need hours to find it.
        const isOver =
          devices.getAdaptor(device) && (isSyncPostponed || !devices.getIsSyncing(device))
        if (isOver && isSettled(handOver.clock)) return
      } else if (isOfType(action, NEW_STORED_RECORD)) {
        handOver.records.push(action.record)
      } else if (isOfType(action, END_CONNECT)) {
        if (!action.success || action.dev.uid !== device.uid) continue
        // It has forgotten that it was asked.
        handOver.beganAt = Temporal.Now.instant()
        yield* put(beginSync())
      } else return
    }
  } finally {
    yield* put({ type: STOP_TAKING_RECORDS })
  }
}

/** `store` says how long to try. */
function* recordHandOver(
  handOver: HandOver,
  store: (action: AsyncAction<unknown>) => Generator<unknown, unknown>,
) {
  const { getState } = yield* getServices()
  const { device } = handOver
  // A new module has seen other drivers.
  const isNew = device.deviceInfo?.isNewDevice
  const findings = isNew ? null : yield* call(tryToRetrace, handOver)
  yield* store(
    findings ? writeEvents(handOver, findings) : ({ db }) => db.dispatch(endHandOver(device)),
  )
  if (isNew && getState().device.connectedTo?.uid === device.uid)
    yield* store(updateDeviceInfo({ isNewDevice: undefined }))
}

/** Records of which nothing can be made must not come again with every connection. */
function* tryToRetrace(handOver: HandOver): Generator<unknown, Findings | null> {
  try {
    return yield* call(retrace, handOver)
  } catch (error) {
    rethrowInterrupt(error)
    logger.error(`cannot retrace what a module stored, error=${describeError(error)}`)
    return null
  }
}
