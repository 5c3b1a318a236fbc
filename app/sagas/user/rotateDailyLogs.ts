import { SET_APP_STATE } from 'app/actions/app/types'
import { maybeRotateDailyLog, syncUserProfile } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { delay, getServices, race, take } from 'app/core/tasks'
import { retryUntilStored } from './retryUntilStored'

const logger = getLogger('app.sagas.user.dailyLog')

/** How long to wait after the end of the day, to be sure that the next one has started. */
const marginMs = 500
/** The longest wait between checks, because the phone's clock may be changed in the meantime. */
const maxWaitMs = 600_000

/** Creates the log of each day when the day starts. */
export function* rotateDailyLogs() {
  const { getState } = yield* getServices()
  yield* retryUntilStored(syncUserProfile())
  while (true) {
    const { today } = getState().dailyLogs
    const waitMs = today ? today.endTime.epochMilliseconds - Date.now() + marginMs : 0
    logger.debug(`${waitMs / 1000} seconds until end of the current day`)
    if (waitMs > 0) {
      // Timers pause while the phone sleeps.
      yield* race({ wokenUp: take(SET_APP_STATE), end: delay(Math.min(waitMs, maxWaitMs)) })
    }
    yield* retryUntilStored(maybeRotateDailyLog())
    // Damaged logs can keep the day from starting. Wait before the next try.
    if (waitMs <= 0 && getState().dailyLogs.today === today) yield* delay(maxWaitMs)
  }
}
