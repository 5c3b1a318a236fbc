/*
 * Waits for a helpful action or for a pause that depends on the failures so far, then asks for the
 * expected channels if the chat is online. Failures count up while channels remain expected.
 */
import { loadExpectedChannels } from 'app/actions/messaging'
import { EXPECT_CHAT_CHANNELS, SET_ONLINE_STATUS } from 'app/actions/messaging/types'
import { isOfType } from 'app/core/store'
import { actionChannel, buffers, delay, getServices, putResolve, race, take } from 'app/core/tasks'
import { getPause } from './attempt'

/** Tries to load the expected channels until all of them have arrived. */
export function* loadMissed() {
  const { chat, getState } = yield* getServices()
  // Actions that arrive during a load collapse into one, so a burst leads to a single further
  // load.
  const calls = yield* actionChannel(mayHelp, buffers.sliding(1))
  let failures = 0
  while (true) {
    const { called } = yield* race({ called: take(calls), pause: delay(getPause(failures)) })
    if (!chat.isOnline) continue
    if (called) failures = 0
    yield* putResolve(loadExpectedChannels())
    failures = getState().messages.expectedChannels.length > 0 ? failures + 1 : 0
  }
}

const mayHelp = (action: { type: string }) =>
  isOfType(action, EXPECT_CHAT_CHANNELS) || (isOfType(action, SET_ONLINE_STATUS) && action.isOnline)
