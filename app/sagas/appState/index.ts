/*
 * Restores the app slice from storage, then hands back a second generator that runs for as long as
 * the app does. That generator starts the watchers first and registers the install last, so a slow
 * or failed registration holds none of them up. Watchers turn events from the platform, the
 * backend or the notification service into store actions by way of channels.
 */
import {
  checkClockSync,
  fcmMessageReceived,
  registerAppInstall,
  restoreAppInstall,
  restoreFcmToken,
  restoreLastBackendPing,
  setAppState,
  setLastBackendPingFromResponse,
  setOnlineFlag,
} from 'app/actions/app'
import { eventChannelFromEmitter } from 'app/core/Emitter'
import {
  buffers,
  call,
  eventChannel,
  getServices,
  put,
  putResolve,
  rethrowInterrupt,
  take,
  thread,
} from 'app/core/tasks'
import { connectivity } from 'app/platform/connectivity'
import { deviceInfo } from 'app/platform/deviceInfo'
import { foreground } from 'app/platform/foreground'
import { retryUntilStored } from '../user/retryUntilStored'
import { watchConnectionForService } from './foregroundService'
import { watchIdleTimer } from './idleTimer'
import { savePushTokens } from './pushToken'

/** Keeps the `app` slice up to date with the phone and the backend. */
export function* appStateTask() {
  yield* put(setAppState(foreground.getState()))
  yield* putResolve(restoreAppInstall())
  yield* putResolve(restoreFcmToken())
  yield* putResolve(restoreLastBackendPing())
  // Returned instead of started here, because the root saga starts the long-running tasks only
  // after all parts are set up.
  return runAppState
}

function* runAppState() {
  yield* thread(watchForeground)
  yield* thread(watchConnectivity)
  yield* thread(watchIdleTimer)
  yield* thread(watchResponses)
  yield* thread(savePushTokens)
  yield* thread(forwardPushMessages)
  if (deviceInfo.os === 'android') yield* thread(watchConnectionForService)

  try {
    yield* putResolve(registerAppInstall())
  } catch (error) {
    // Everything that needs the registration calls `ensureAppInstall`, which retries.
    rethrowInterrupt(error)
  }
}

function* watchForeground() {
  // Listens before the current state is read, so a change in between waits in the channel instead
  // of being lost.
  const states = yield* eventChannel(foreground.listen, buffers.sliding(10))
  yield* put(setAppState(foreground.getState()))
  while (true) yield* put(setAppState(yield* take(states)))
}

function* watchConnectivity() {
  const changes = yield* eventChannel(connectivity.listen, buffers.sliding(10))
  // Asking takes time. A change that arrives meanwhile is buffered and put afterwards, so the
  // newer value wins.
  yield* put(setOnlineFlag(yield* call(connectivity.isOnline)))
  while (true) yield* put(setOnlineFlag(yield* take(changes)))
}

/** Checks the phone's clock after each response that shows the backend's time. */
function* watchResponses() {
  const { backend } = yield* getServices()
  // While one response is being stored, newer ones replace each other, so no backlog can build up.
  const responses = yield* eventChannelFromEmitter(backend, 'response', buffers.sliding(1))
  while (true) {
    const response = yield* take(responses)
    const showsTime = yield* retryUntilStored(setLastBackendPingFromResponse(response))
    if (showsTime) yield* putResolve(checkClockSync({ pingIfNeeded: false }))
  }
}

function* forwardPushMessages() {
  const { notifications } = yield* getServices()
  const messages = yield* eventChannelFromEmitter(notifications, 'fcmMessageReceived')
  while (true) yield* put(fcmMessageReceived(yield* take(messages)))
}
