import { findNextMessage, sendMessageInQueue } from 'app/actions/messaging'
import { ADD_MESSAGE, CHAT_CHANNEL_LOADED, SET_ONLINE_STATUS } from 'app/actions/messaging/types'
import { isOfType } from 'app/core/store'
import { actionChannel, buffers, delay, getServices, race, take } from 'app/core/tasks'
import { attempt, getPause } from './attempt'

/** Sends the driver's messages one after the other. */
export function* sendQueue() {
  const { getState } = yield* getServices()
  const calls = yield* actionChannel(mayHelp, buffers.sliding(1))
  let failures = 0
  while (true) {
    if (findNextMessage(getState())) {
      if (yield* attempt(sendMessageInQueue(failures))) {
        failures = 0
        continue
      }
      failures++
    }
    const { called } = yield* race({ called: take(calls), pause: delay(getPause(failures)) })
    if (called) failures = 0
  }
}

/** Returns true if there is a new message, or if the first one may no longer have to wait. */
const mayHelp = (action: { type: string }) =>
  isOfType(action, CHAT_CHANNEL_LOADED) ||
  (isOfType(action, ADD_MESSAGE) && action.updateUnsentQueue === true) ||
  (isOfType(action, SET_ONLINE_STATUS) && action.isOnline)
