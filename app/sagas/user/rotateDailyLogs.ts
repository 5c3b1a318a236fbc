import { SET_APP_STATE } from 'app/actions/app/types'
import { maybeRotateDailyLog, syncUserProfile } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { delay, getServices, race, take } from 'app/core/tasks'
import { putUntilStored } from './putUntilStored'

const logger = getLogger('app.sagas.user.dailyLog')

/** Past the end of the day, so that the next one has surely begun. */
const marginMs = 500
/** The phone's clock may be changed meanwhile. */
const maxWaitMs = 600_000

/** Begins the log of each day when the day begins. */
export function* rotateDailyLogs() {
  const { getState } = yield* getServices()
  yield* putUntilStored(syncUserProfile())
  while (true) {
    const { today } = getState().dailyLogs
    const waitMs = today ? today.endTime.epochMilliseconds - Date.now() + marginMs : 0
    logger.debug(`${waitMs / 1000} seconds until end of the current day`)
    if (waitMs > 0) {
      // Timers stand still while the phone sleeps.
      yield* race({ wokenUp: take(SET_APP_STATE), end: delay(Math.min(waitMs, maxWaitMs)) })
    }
    yield* putUntilStored(maybeRotateDailyLog())
    // Where damaged logs make no sense, the day can't begin.
    if (waitMs <= 0 && getState().dailyLogs.today === today) yield* delay(maxWaitMs)
  }
}
