import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getAccessToken } from 'app/reducers/user'
import type { ChatService } from 'app/services/chat/ChatService'
import type { AsyncAction } from 'app/types'
import { stopAnnouncements } from './announce'
import { CLEAR_CHAT_CHANNELS, SET_ONLINE_STATUS } from './types'

const logger = getLogger('app.actions.messaging')

/**
 * The latest login attempt. An earlier one may still be waiting for its token, and is then out of
 * date.
 */
const attempts = new WeakMap<ChatService, object>()

/**
 * Logs the driver in to the chat, in place of an earlier login. The channels stay as they are until
 * they are loaded again. Actions report the result. If the carrier hasn't enabled messaging, this
 * ends the chat.
 */
export const login =
  (): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    const { carrier, user } = getState()
    assert(user, 'Cannot load saved chat channels without a user.')
    if (!carrier?.isMessagingEnabled) {
      logger.debug('Carrier has not granted the messaging feature to the user.')
      await dispatch(endChat('disabled'))
      return
    }
    dispatch({ type: SET_ONLINE_STATUS, isOnline: false, connectionState: 'connecting' })
    chat.enableChat(true)
    const attempt = {}
    attempts.set(chat, attempt)
    const token = await dispatch(fetchToken())
    if (attempts.get(chat) !== attempt) return
    if (token) return chat.login(user, token)
    // This is only a warning, because errors are reported, and this happens every minute while the
    // phone is offline.
    logger.warn('Failed to get Twilio access token.')
    chat.emit('loginFailure', undefined)
  }

export const logout =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    assert(getState().user, 'Cannot saved chat messages without a user.')
    await dispatch(withBusyFlag('SAVING MESSAGES', endChat(null)))
  }

const endChat =
  (connectionState: 'disabled' | null): AsyncAction =>
  async ({ chat, dispatch }) => {
    attempts.delete(chat)
    stopAnnouncements()
    await chat.logout()
    if (connectionState === 'disabled') chat.enableChat(false)
    dispatch({ type: SET_ONLINE_STATUS, isOnline: false, connectionState })
    dispatch({ type: CLEAR_CHAT_CHANNELS })
    // Drop messages that arrived while the chat was ending.
    stopAnnouncements()
  }

/** Renews the chat's token before the old one expires. */
export const renew =
  (): AsyncAction =>
  async ({ chat, dispatch }) => {
    const attempt = attempts.get(chat)
    const token = await dispatch(fetchToken())
    if (attempts.get(chat) !== attempt) return
    if (token) return chat.renew(token)
    logger.warn('Failed to get a new Twilio access token.')
    chat.emit('tokenUpdateFailure', undefined)
  }

const fetchToken =
  (): AsyncAction<string | null> =>
  async ({ backend, getState }) => {
    try {
      const services = ['chat']
      return await backend.renewTwilioAccessToken(getAccessToken(getState()), { services })
    } catch (error) {
      logger.debug(`cannot get a chat token, error=${describeError(error)}`)
      return null
    }
  }
