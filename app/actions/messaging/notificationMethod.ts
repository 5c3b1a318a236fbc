import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { limitTime } from 'app/core/async/limitTime'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { MessagingTtsOptions } from 'app/models/chat/messagingConstants'
import { bundledFiles } from 'app/platform/bundledFiles'
import { sound } from 'app/platform/sound'
import { speech } from 'app/platform/speech'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'
import { SET_MESSAGING_TTS_OPTION, SET_NOTIFICATION_SOUND_STATUS, SET_TTS_STATUS } from './types'

const logger = getLogger('app.actions.messaging')

/** In milliseconds. A phone without speech may never answer; a slow one takes seconds. */
const CHECK_LIMIT = 10_000

/** Finds out whether messages can be read aloud. */
export const checkTtsStatus =
  (showBusy = false): AsyncAction =>
  async ({ dispatch }) => {
    const voices = await dispatch(
      check(showBusy, 'CHECKING TTS AVAILABILITY', () => speech.getVoices()),
    )
    dispatch({ type: SET_TTS_STATUS, status: voices !== null, ttsVoiceList: voices ?? [] })
  }

/** Makes the chime ready. */
export const loadNotificationSound =
  (showBusy = false): AsyncAction =>
  async ({ dispatch }) => {
    const duration = await dispatch(
      check(showBusy, 'CHECKING NOTIFICATION SOUND', async () =>
        sound.load(await bundledFiles.locate('notification.wav')),
      ),
    )
    dispatch({ type: SET_NOTIFICATION_SOUND_STATUS, status: duration !== null })
  }

/** Null when it fails or never ends. */
const check =
  <T>(showBusy: boolean, reason: string, ask: () => Promise<T>): AsyncAction<T | null> =>
  async ({ dispatch }) => {
    const attempt = () => limitTime(ask(), CHECK_LIMIT)
    try {
      return await (showBusy ? dispatch(withBusyFlag(reason, attempt)) : attempt())
    } catch (error) {
      logger.debug(`${reason} failed, error=${describeError(error)}`)
      return null
    }
  }

/** Ends when the chime has begun. */
export async function playNotificationSound() {
  try {
    await limitTime(sound.play(), CHECK_LIMIT)
  } catch (error) {
    logger.debug(`playNotificationSound: playback failed, error=${describeError(error)}`)
  }
}

/** How the driver wants to learn of messages. */
export const loadMessagingTtsOption =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    if (!user) return
    try {
      const ttsOption = await db.dispatch(getAppState(`messagingTtsOption:${user.id!}`))
      if (ttsOption && ttsOption in MessagingTtsOptions)
        dispatch({ type: SET_MESSAGING_TTS_OPTION, ttsOption })
    } catch (error) {
      // The log book has to open all the same.
      logger.error(`cannot load the notification method, error=${describeError(error)}`)
    }
  }

export const setMessagingTtsOption =
  (ttsOption: string): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'user missing')
    await db.dispatch(setAppState(`messagingTtsOption:${user.id!}`, ttsOption))
    dispatch({ type: SET_MESSAGING_TTS_OPTION, ttsOption })
  }
