import { SET_APP_INSTALL, saveFcmToken } from 'app/actions/app'
import { eventChannelFromEmitter } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  buffers,
  call,
  delay,
  getServices,
  putResolve,
  race,
  rethrowInterrupt,
  take,
  waitForInterrupt,
} from 'app/core/tasks'

const logger = getLogger('app.sagas.appState')

const RETRY_DELAY_MS = 5000

/** Keeps the back-end informed under which token it reaches this phone. */
export function* savePushTokens() {
  const { notifications, getState } = yield* getServices()
  const tokens = yield* eventChannelFromEmitter(
    notifications,
    'fcmTokenRefresh',
    buffers.sliding(1),
  )
  while (!getState().app.appInstall) yield* take(SET_APP_INSTALL)

  let token: string | null | undefined
  while (true) {
    let isSaved = false
    try {
      // A phone without push services fails here, perhaps only for now.
      if (token === undefined) token = yield* call(() => notifications.getFcmToken())
      yield* putResolve(saveFcmToken(token))
      isSaved = true
    } catch (error) {
      rethrowInterrupt(error)
      logger.warn(`received error while saving fcm token, error=${describeError(error)}`)
    }
    const { refreshed } = yield* race({
      refreshed: take(tokens),
      retry: isSaved ? waitForInterrupt() : delay(RETRY_DELAY_MS),
    })
    token = refreshed ?? token
  }
}
