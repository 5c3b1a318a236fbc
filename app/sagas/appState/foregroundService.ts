import { SET_APP_STATE } from 'app/actions/app'
import { isAwaitingModule } from 'app/actions/device'
import { END_CONNECT } from 'app/actions/device/types'
import { DISCONNECT } from 'app/actions/eld/types'
import { USER_DID_LOGOUT } from 'app/actions/profile/types'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isOfType } from 'app/core/store'
import { actionChannel, call, getServices, rethrowInterrupt, shield, take } from 'app/core/tasks'

const logger = getLogger('app.sagas.appState')

/**
 * Runs the foreground service while an ELD module is connected or may reconnect. Otherwise, Android
 * would stop recording in the background. The service can only be started and stopped in the
 * foreground, or just after the driver has left the app.
 */
export function* watchConnectionForService() {
  const { getState } = yield* getServices()
  let isActive = getState().app.state === 'active'
  let isConnected = false
  let isStarted = false
  // Keep actions that arrive while the service is starting, such as the connection of the module.
  const actions = yield* actionChannel([SET_APP_STATE, END_CONNECT, DISCONNECT, USER_DID_LOGOUT])
  try {
    while (true) {
      const action = yield* take(actions)
      const isStateChange = isOfType(action, SET_APP_STATE)
      if (isStateChange) isActive = action.appState === 'active'
      else if (!isOfType(action, END_CONNECT)) isConnected = false
      else if (action.success) isConnected = true
      if (!isActive && !isStateChange) continue

      const isConnecting = getState().device.connectingTo !== null
      const isNeeded = isConnected || isAwaitingModule(getState())
      // While the app is open, wait for the connection. If the attempt failed, the service would
      // stop right after its start, and Android crashes apps that do this.
      if (!isStarted && (isNeeded || (isConnecting && !isActive))) {
        isStarted = yield* startService()
      } else if (isStarted && !isNeeded && !isConnecting) {
        isStarted = false
        yield* stopService()
      }
    }
  } finally {
    if (isStarted && isActive) yield* shield(stopService)
  }
}

/** Returns false if Android refuses. */
function* startService() {
  const { notifications, getState } = yield* getServices()
  const { user } = getState()
  try {
    yield* call(() =>
      notifications.startForegroundService({
        channelId: notifications.channelId,
        id: 1,
        icon: 'ic_notification',
        title: `Driver: ${user?.fullName ?? ''}`,
        text: user?.email ?? '',
      }),
    )
    return true
  } catch (error) {
    rethrowInterrupt(error)
    logger.debug(`error from startService: ${toError(error).message}`)
    return false
  }
}

function* stopService() {
  const { notifications } = yield* getServices()
  try {
    yield* call(() => notifications.stopForegroundService())
  } catch (error) {
    rethrowInterrupt(error)
    logger.debug(`error from stopService: ${toError(error).message}`)
  }
}
