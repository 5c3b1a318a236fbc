import { SET_ONLINE_FLAG } from 'app/actions/app/types'
import { login, renew } from 'app/actions/messaging'
import {
  GET_NEW_TOKEN,
  LOGIN_FAILURE,
  LOGIN_SUCCESS,
  RENEW_FAILURE,
  RENEW_SUCCESS,
  SET_ONLINE_STATUS,
} from 'app/actions/messaging/types'
import { getLogger } from 'app/core/logging'
import { isOfType } from 'app/core/store'
import { actionChannel, delay, getServices, race, take } from 'app/core/tasks'
import { attempt, getPause } from './attempt'

const logger = getLogger('app.sagas.user.messaging')

/** Logs the driver in to the chat, and again whenever the login is lost. */
export function* keepConnected() {
  const { chat, getState } = yield* getServices()
  // Open the channel first, because actions during the login count, too.
  const news = yield* actionChannel([
    GET_NEW_TOKEN,
    LOGIN_FAILURE,
    LOGIN_SUCCESS,
    RENEW_FAILURE,
    RENEW_SUCCESS,
    SET_ONLINE_FLAG,
    SET_ONLINE_STATUS,
  ])
  let failed: typeof login | typeof renew | null = null
  let retries = 0
  /**
   * The number of checks that found the chat offline, one a minute. Comparing times would fail if
   * the phone's clock is set.
   */
  let checksOffline = 0
  yield* attempt(login())
  while (true) {
    const pause = delay(getPause(failed ? retries + 1 : 0))
    const { action } = yield* race({ action: take(news), pause })
    if (action) {
      if (isOfType(action, GET_NEW_TOKEN)) yield* attempt(renew())
      if (isOfType(action, LOGIN_FAILURE)) failed = login
      if (isOfType(action, RENEW_FAILURE)) failed = renew
      if (isOfType(action, LOGIN_SUCCESS) || isOfType(action, RENEW_SUCCESS)) {
        failed = null
        retries = 0
      }
      if (isOfType(action, SET_ONLINE_STATUS)) {
        const { connectionState } = action
        if (connectionState === 'connected') checksOffline = 0
        if (connectionState === 'disabled') failed = null
      }
      const isBack = isOfType(action, SET_ONLINE_FLAG) && action.isOnline
      if (!isBack) continue
    }
    // The carrier may have switched the chat on or off since the login, even several times.
    const isGranted = getState().carrier?.isMessagingEnabled ?? false
    if (failed) {
      retries++
      logger.debug(`${failed === login ? 'Login' : 'Token renewal'} retry #${retries}`)
      yield* attempt(failed())
    } else if (isGranted === (chat.connectionState === 'disabled')) {
      yield* attempt(login())
    } else if (isGranted && !chat.isOnline && !action && ++checksOffline > 1) {
      logger.debug('Chat service has been offline for too long, resetting service now.')
      yield* attempt(login())
    }
  }
}
