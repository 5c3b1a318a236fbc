import { REMOTE_MESSAGE_RECEIVED } from 'app/actions/app/types'
import { changeDevice, forceFirmwareCheck } from 'app/actions/device'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt, take } from 'app/core/tasks'
import { formatInstant, toInstant } from 'app/core/time/instant'
import { getDeviceByRemoteId } from 'app/services/localStorage/vehicles'

const logger = getLogger('app.sagas.user.device')

/** Checks for new firmware when the backend asks for it: now, or when the module connects again. */
export function* watchRemoteFirmwareChecks() {
  while (true) {
    const { message } = yield* take(REMOTE_MESSAGE_RECEIVED)
    const { type, deviceId } = message.data ?? {}
    if (type !== 'FORCE_FIRMWARE_CHECK') continue
    try {
      yield* makeCheckDue(String(deviceId))
    } catch (error) {
      rethrowInterrupt(error)
      logger.error(
        `caught error while handling remote message=${message.id}, error=${describeError(error)}, stack=${toError(error).stack}`,
      )
    }
  }
}

function* makeCheckDue(remoteId: string) {
  const { db, getState } = yield* getServices()
  const { carrier, device: link } = getState()
  if (!carrier) return
  const isConnected = link.connectedTo?.remoteId === remoteId
  const device = isConnected
    ? link.connectedTo
    : yield* call(() => db.dispatch(getDeviceByRemoteId(carrier.id!, remoteId)))
  if (!device) return
  const lastUpdateCheck = formatInstant(toInstant(0))
  yield* putResolve(
    changeDevice(device, ({ deviceInfo }) => ({ deviceInfo: { ...deviceInfo, lastUpdateCheck } })),
  )
  if (isConnected) yield* put(forceFirmwareCheck())
}
