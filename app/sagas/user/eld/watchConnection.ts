import { addCurrentVehicle, disconnectCurrentVehicle } from 'app/actions/dailyLog'
import {
  disconnectIfConnected,
  END_CONNECT,
  SYNC_COMPLETE,
  setAutoConnectFlag,
} from 'app/actions/device'
import { DISCONNECT, type DisconnectInfo } from 'app/actions/eld/types'
import { setVehicle, updateVehicleStartupData } from 'app/actions/vehicle'
import { getLogger } from 'app/core/logging'
import {
  actionChannel,
  callInThread,
  delay,
  getServices,
  interrupt,
  join,
  put,
  putResolve,
  race,
  type TaskHandle,
  take,
  thread,
} from 'app/core/tasks'
import { retryUntilStored } from '../retryUntilStored'
import { recordFallbackOnDuty } from './fallbackOnDuty'
import { handleStopped } from './handleStopped'
import { generateIntermediateLogs } from './intermediateLogs'
import { type Start, settle, waitForEnd } from './link'
import { watchELDEvents, watchPosition } from './malfunction'
import { trackVehicleData } from './vehicleData'
import { watchMotion } from './watchMotion'
import { recordNews, watchRecords } from './watchRecords'

const logger = getLogger('app.sagas.user.eld')

/** How long the transfer of stored records may continue after the connection has ended. */
const maxTransferMs = 10_000

/** Records what the truck does during each connection to its module. */
export function* watchConnection() {
  const { getState } = yield* getServices()
  while (true) {
    // Use a separate thread, because a full phone can delay this, and the records of the next drive
    // must not get lost.
    const lastDrive = yield* thread(recordFallbackOnDuty)
    yield* callInThread(followConnection, lastDrive)
    // The transfer may leave a drive open. Wait for it, so that the next round can end that drive.
    if (getState().device.isSyncing)
      yield* race({ end: take(SYNC_COMPLETE), pause: delay(maxTransferMs) })
  }
}

function* followConnection(lastDrive: TaskHandle) {
  const { getState } = yield* getServices()
  if (!(yield* waitForVehicle())) {
    yield* put({ type: DISCONNECT })
    return
  }
  const { vin, cmvPowerUnitNumber } = getState().vehicle!
  logger.debug(`got a vehicle (vin=${vin} cmv=${cmvPowerUnitNumber})`)
  const data = yield* thread(trackVehicleData)
  const records = yield* actionChannel(recordNews)
  const start = yield* settle()
  if (!start) {
    yield* putResolve(disconnectIfConnected())
    logger.debug('no longer connected to eld')
    yield* interrupt(data)
    yield* put({ type: DISCONNECT })
    yield* put(setVehicle(null))
    return
  }
  // Start waiting now, because the connection can be lost while the truck is being saved.
  const end = yield* thread(waitForEnd)
  yield* addVehicle(start)
  yield* join(lastDrive)

  const motion = yield* thread(watchMotion)
  const positions = yield* thread(generateIntermediateLogs)
  const stops = yield* thread(handleStopped)
  const recorder = yield* thread(watchRecords, records)
  const monitors = [yield* thread(watchPosition), yield* thread(watchELDEvents)]
  const disconnectInfo = yield* join(end)
  logger.debug('device disconnected, cleaning up')
  yield* cleanUp(disconnectInfo!, [data, positions, recorder, ...monitors], [motion, stops])
}

/** Returns false if the module is gone before the phone knows which truck it is in. */
function* waitForVehicle() {
  const { getState } = yield* getServices()
  while (!getState().device.connectedTo) {
    logger.debug('waiting for a device')
    yield* take(END_CONNECT)
  }
  logger.debug(`device=${getState().device.connectedTo?.uid}; waiting for a vehicle`)
  while (true) {
    const { device, vehicle } = getState()
    if (!device.connectedTo) return false
    if (vehicle && vehicle.id !== null && device.isStreaming) return true
    yield* take(() => true)
  }
}

function* addVehicle({ firstRecord, instanceId }: Start) {
  const { getState } = yield* getServices()
  if (!getState().vehicle?.startTime) {
    const { time, odometer, engineHours } = firstRecord
    yield* put(updateVehicleStartupData(time, odometer, engineHours))
  }
  if (instanceId) {
    logger.debug(`re-using vehicle instance ${instanceId}`)
    yield* put(setVehicle(getState().vehicle!.clone({ instanceId })))
  } else {
    yield* retryUntilStored(addCurrentVehicle(getState()))
  }
}

/** Ends the connection in the log. Until that is done, no module is connected automatically. */
function* cleanUp(
  disconnectInfo: DisconnectInfo,
  interrupted: readonly TaskHandle[],
  selfEnding: readonly TaskHandle[],
) {
  const { getState } = yield* getServices()
  yield* put(setAutoConnectFlag('teardown', true))
  try {
    yield* putResolve(disconnectIfConnected())
    yield* put({ type: DISCONNECT, disconnectInfo })
    yield* interrupt(interrupted)
    yield* join([...selfEnding, ...interrupted])
    const { time, vehicle } = disconnectInfo
    if (vehicle?.instanceId) yield* retryUntilStored(disconnectCurrentVehicle(time, vehicle))
    // The driver may have connected a module in another truck by now.
    if (getState().vehicle?.instanceId === vehicle?.instanceId) yield* put(setVehicle(null))
  } finally {
    // If the flag stayed set, no module would ever be connected automatically again.
    yield* put(setAutoConnectFlag('teardown', false))
  }
}
