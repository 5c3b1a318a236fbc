import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import type { FcmMessage } from 'app/models/FcmMessage'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'
import { REMOTE_MESSAGE_RECEIVED, SET_FCM_TOKEN } from './types'

const logger = getLogger('app.actions.app')

export const fcmMessageReceived = (message: FcmMessage) => ({
  type: REMOTE_MESSAGE_RECEIVED,
  message,
})

export const setFcmToken = (token: string | null) => ({ type: SET_FCM_TOKEN, token })

export const restoreFcmToken =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    // A new installation has to send the backend its token, even if it is the same as before.
    if (!getState().app.appInstall) return
    dispatch(setFcmToken(await db.dispatch(getAppState('fcmToken'))))
  }

/**
 * Sends the backend the token for push messages to this phone. The token is only stored after the
 * backend has accepted it.
 */
export const saveFcmToken =
  (token: string | null): AsyncAction =>
  async ({ backend, db, dispatch, getState }) => {
    const { appInstall, fcmToken } = getState().app
    if (token === fcmToken) return
    assert(appInstall, 'the installation is not registered')
    logger.debug('saving a new push token')
    await backend.setFcmToken(appInstall, token)
    await db.dispatch(setAppState('fcmToken', token))
    dispatch(setFcmToken(token))
  }
