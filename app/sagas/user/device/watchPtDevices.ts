import { END_CONNECT, NEW_STREAMED_RECORD, UPDATE_CONNECTED_DEVICE } from 'app/actions/device'
import { DISCONNECT, RECONNECTED } from 'app/actions/eld/types'
import { getLogger } from 'app/core/logging'
import { isOfType } from 'app/core/store'
import { callInThread, getServices, interrupt, take, thread } from 'app/core/tasks'
import { isProven } from 'app/models/vehicle/moduleClock'
import { ptRawData } from './ptRawData'
import { ptUpdateChecker } from './ptUpdateChecker'
import { ptUpgrader } from './ptUpgrader'

const logger = getLogger('app.sagas.user.device')

/** Transfers records and firmware while a module that is saved on this phone is connected. */
export function* watchPtDevices() {
  const { getState } = yield* getServices()
  while (true) {
    if (getState().device.connectedTo?.id) yield* callInThread(followConnection)
    else yield* take([END_CONNECT, UPDATE_CONNECTED_DEVICE])
  }
}

function* followConnection() {
  const { devices, getState } = yield* getServices()
  const device = getState().device.connectedTo!
  logger.debug(`deviceType = ${device.productName}`)
  if (!devices.getAdaptor(device)?.keepsRecords) {
    yield* take(DISCONNECT)
    return
  }
  const firmware = [yield* thread(ptUpdateChecker), yield* thread(ptUpgrader)]
  let reconnected: { disconnectTime: Temporal.Instant } | null = null
  let recordTransfer = yield* thread(ptRawData, reconnected)
  while (true) {
    const action = yield* take([DISCONNECT, RECONNECTED, NEW_STREAMED_RECORD])
    if (isOfType(action, DISCONNECT)) break
    const isNewLink = isOfType(action, RECONNECTED)
    if (isNewLink) reconnected = action
    if (recordTransfer.isRunning()) continue
    const { isSyncPostponed, moduleClock } = getState().device
    // Wait until the module's clock is known. Otherwise, the same records would be postponed again.
    if (!isNewLink && !(isSyncPostponed && isProven(moduleClock))) continue
    recordTransfer = yield* thread(ptRawData, reconnected, !isNewLink)
  }
  yield* interrupt([...firmware, recordTransfer])
}
