import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { isBefore } from 'app/core/time/instant'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { isAhead } from 'app/models/log/dailyLogUtils'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog, type ELDEvent } from 'app/models/ModelRegistry'

/**
 * Returns true if a request and its events are within the days that the phone keeps. A module's
 * clock may be wrong, and a log in the future would keep new days from starting.
 */
export function isWithinLogs(
  { dailyLogs, state }: DailyLogUpdater,
  date: string | null,
  events: readonly ELDEvent[],
) {
  const carrier = state.carrier!
  const firstDate = LogDate.offset(LogDate.today(carrier), 1 - MaxDaysToSync)
  const start = LogDate.start(firstDate, carrier)
  const times = events.map(event => event.eventDateTime)
  if (date) times.push(DailyLog.getSlotForDate(dailyLogs, carrier, date).startTime)
  return times.every(time => !isBefore(time, start) && !isAhead(time))
}
