/*
 * Gets the push token and saves it through the store, again after each refresh and each change of
 * the app install. Nothing is saved before an install exists. Failed attempts to get or save the
 * token are repeated here, so they don't end the task.
 */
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
const MAX_ASKING_DELAY_MS = 3_600_000

/** Sends the backend the phone's current push token. */
export function* savePushTokens() {
  const { notifications, getState } = yield* getServices()
  // Opened before the wait for the install, so a refresh during that wait is kept.
  const tokens = yield* eventChannelFromEmitter(
    notifications,
    'fcmTokenRefresh',
    buffers.sliding(1),
  )
  while (!getState().app.appInstall) yield* take(SET_APP_INSTALL)

  // A refresh also ends the asking, which may otherwise go on for hours.
  const first = yield* race({ refreshed: take(tokens), given: askForToken() })
  let token = first.refreshed ?? first.given ?? null
  while (true) {
    const isSaved = yield* trySave(token)
    // After a success the retry branch never finishes, so only an event continues the loop. After
    // a failure it continues within five seconds.
    const { refreshed } = yield* race({
      refreshed: take(tokens),
      registered: take(SET_APP_INSTALL),
      retry: isSaved ? waitForInterrupt() : delay(RETRY_DELAY_MS),
    })
    token = refreshed ?? token
  }
}

/**
 * Returns the push token. Retries after errors, because push services may only be unavailable for
 * now.
 */
function* askForToken() {
  const { notifications } = yield* getServices()
  for (let attempt = 0; ; attempt++) {
    try {
      return yield* call(() => notifications.getFcmToken())
    } catch (error) {
      rethrowInterrupt(error)
      const level = attempt === 0 ? 'WARN' : 'DEBUG'
      logger.log(level, `no push messages, error=${describeError(error)}`)
      // Waits 5 s, 10 s, 20 s and so on. The tenth wait is 2560 s, and from the eleventh on the
      // cap of one hour applies.
      yield* delay(Math.min(RETRY_DELAY_MS * 2 ** attempt, MAX_ASKING_DELAY_MS))
    }
  }
}

function* trySave(token: string | null) {
  try {
    yield* putResolve(saveFcmToken(token))
    return true
  } catch (error) {
    rethrowInterrupt(error)
    logger.warn(`received error while saving fcm token, error=${describeError(error)}`)
    return false
  }
}
