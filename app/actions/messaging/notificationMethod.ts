/*
 * Finds out whether the phone can notify the driver by speech or by a chime, and keeps the
 * driver's choice between the options. Both checks run work with a time limit, behind a busy flag
 * if requested, and report success or failure as a status in the store instead of throwing. The
 * choice is saved in the database for each user and copied to the store when it is loaded or set.
 */
import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { limitTime } from 'app/core/async/limitTime'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { MessagingTtsOptions } from 'app/models/messaging/messagingConstants'
import { bundledFiles } from 'app/platform/bundledFiles'
import { sound } from 'app/platform/sound'
import { speech } from 'app/platform/speech'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'
import { SET_MESSAGING_TTS_OPTION, SET_NOTIFICATION_SOUND_STATUS, SET_TTS_STATUS } from './types'

const logger = getLogger('app.actions.messaging')

/** In milliseconds. A phone without speech may never respond, and a slow phone takes seconds. */
const CHECK_LIMIT = 10_000

/** Checks whether messages can be read aloud. */
export const checkTtsStatus =
  (showBusy = false): AsyncAction =>
  async ({ dispatch }) => {
    // A function, not a promise, so that `withBusyFlag` can start the work itself and the time
    // limit begins only then.
    const check = () => limitTime(speech.getVoices(), CHECK_LIMIT)
    try {
      const ttsVoiceList = await (showBusy
        ? dispatch(withBusyFlag('CHECKING TTS AVAILABILITY', check))
        : check())
      dispatch({ type: SET_TTS_STATUS, status: true, ttsVoiceList })
    } catch (error) {
      logger.debug(`tts default settings error: ${describeError(error)}`)
      // A timeout counts as a failure like any other error, and the status goes out with an empty
      // list of voices.
      dispatch({ type: SET_TTS_STATUS, status: false, ttsVoiceList: [] })
    }
  }

/** Loads the chime. */
export const loadNotificationSound =
  (showBusy = false): AsyncAction =>
  async ({ dispatch }) => {
    // The limit covers both locating the bundled file and loading it.
    const load = () => limitTime(loadChime(), CHECK_LIMIT)
    try {
      const seconds = await (showBusy
        ? dispatch(withBusyFlag('CHECKING NOTIFICATION SOUND', load))
        : load())
      logger.debug(`loaded the notification sound, duration=${seconds}`)
      dispatch({ type: SET_NOTIFICATION_SOUND_STATUS, status: true })
    } catch (error) {
      logger.debug(`Failed to load notification sound: ${describeError(error)}`)
      dispatch({ type: SET_NOTIFICATION_SOUND_STATUS, status: false })
    }
  }

const loadChime = async () => sound.load(await bundledFiles.locate('notification.wav'))

/** Plays the chime. Resolves when it starts playing. */
export async function playNotificationSound() {
  try {
    // A sound that fails or doesn't start in time is only logged, so callers need no catch of
    // their own.
    await limitTime(sound.play(), CHECK_LIMIT)
  } catch (error) {
    logger.debug(`playNotificationSound: playback failed, error=${describeError(error)}`)
  }
}

/** Loads how the driver wants to be notified of messages. */
export const loadMessagingTtsOption =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    if (!user) return
    try {
      // The user's ID is part of the key, so drivers who share a phone keep separate choices.
      const ttsOption = await db.dispatch(getAppState(`messagingTtsOption:${user.id!}`))
      // `in` tests the keys of `MessagingTtsOptions`, not its values. If nothing is stored, or the
      // option is unknown, the store keeps its current one.
      if (ttsOption && ttsOption in MessagingTtsOptions)
        dispatch({ type: SET_MESSAGING_TTS_OPTION, ttsOption })
    } catch (error) {
      // The driver's logs must open anyway.
      logger.error(`cannot load the notification method, error=${describeError(error)}`)
    }
  }

export const setMessagingTtsOption =
  (ttsOption: string): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'user missing')
    // Saved before the store changes: if saving fails, the caller gets the error and the store
    // keeps the old option.
    await db.dispatch(setAppState(`messagingTtsOption:${user.id!}`, ttsOption))
    dispatch({ type: SET_MESSAGING_TTS_OPTION, ttsOption })
  }
