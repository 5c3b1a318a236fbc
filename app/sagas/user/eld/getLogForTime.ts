import { maybeCreateDailyLog } from 'app/actions/dailyLog'
import { assert } from 'app/core/assert'
import { getServices } from 'app/core/tasks'
import { DailyLog } from 'app/models/ModelRegistry'
import { retryUntilStored } from '../retryUntilStored'

/** Returns the log of the day that contains the time, and creates it if necessary. */
export function* getLogForTime(time: Temporal.Instant) {
  const { getState } = yield* getServices()
  const { dailyLogs, carrier } = getState()
  assert(carrier, 'the driver has no carrier')
  const date = DailyLog.getDateForTime(dailyLogs.all, carrier, time)
  if (!dailyLogs.byDate[date]) yield* retryUntilStored(maybeCreateDailyLog(date))
  const log = getState().dailyLogs.byDate[date]
  assert(log, `could not find log for date=${date}`)
  return log
}
