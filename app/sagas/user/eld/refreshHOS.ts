import { SET_LOGS } from 'app/actions/dailyLog/types'
import { updateHOS } from 'app/actions/violations'
import { delay, getServices, race, take } from 'app/core/tasks'
import { retryUntilStored } from '../retryUntilStored'

/** Changes often come in bursts, for example when an ELD module transfers its stored records. */
const quietMs = 500

/** Keeps the hours of service and the violations up to date with the logs. */
export function* refreshHOS() {
  const { getState } = yield* getServices()
  while (true) {
    const { dailyLogs } = getState()
    yield* retryUntilStored(updateHOS())
    if (getState().dailyLogs === dailyLogs) yield* take(SET_LOGS)
    let isQuiet = false
    while (!isQuiet) {
      const result = yield* race({ change: take(SET_LOGS), quiet: delay(quietMs) })
      isQuiet = !result.change
    }
  }
}
