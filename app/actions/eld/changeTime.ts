import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { formatPattern } from 'app/core/time/pattern'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import { DutyStatusError } from 'app/models/log/DutyStatusError'
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { mapDutyStatus } from 'app/models/log/dailyLogUtils'
import { EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'

const statusTypes: readonly (number | null)[] = [
  EventType.DutyStatusChange,
  EventType.UseTypeChange,
]

/**
 * When a change that is meant for now counts from. If the clock was set back since the last change,
 * the new one must still come after it: else the old status would go on, and nobody notice.
 */
export function followLastChange(
  { dailyLogs }: DailyLogUpdater,
  now: Temporal.Instant,
  byDriver: boolean,
): Temporal.Instant {
  for (const log of dailyLogs.toReversed()) {
    const last = log.activeEldEvents.findLast(({ eventType }) => statusTypes.includes(eventType))
    if (!last) continue
    const lead = last.eventDateTime.epochMilliseconds - now.epochMilliseconds
    if (lead <= 0) return now
    if (lead <= MAX_DEVICE_CLOCK_DRIFT_MS) return last.eventDateTime
    if (byDriver) throw refuse(log, last)
    return now
  }
  return now
}

/** The clock may have been wrong at the earlier change, and be right now. */
function refuse(log: DailyLog, { eventDateTime: time }: ELDEvent) {
  const status = mapDutyStatus(log.getDutyStatusAt(time), log.getUseTypeAt(time))
  const name = DutyStatus._toString(status).replace('\n', ' ')
  const when = formatPattern(time.toZonedDateTimeISO(log.timezone), 'h:mm A on MMMM D')
  return new DutyStatusError(DutyStatusError.LaterChange, {
    message: `Your log already has ${name} at ${when}, which is later than now. Please check the date and time of your phone. If they are right, that entry must be corrected first.`,
  })
}
