import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { DailyLog, type DailyLogEvent, DailyLogEvents } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'

const { EditHeaderFields } = DailyLogEvents

/**
 * Leaves out header fields that the driver has since changed on another phone. `before` are the
 * logs as they were on this phone before the events, `others` the backend's. Compares the values,
 * too, because a log only has the time of its latest change, which may have been to another field.
 */
export function withoutOutdatedFields(
  events: readonly DailyLogEvent[],
  before: DailyLogs,
  others: DailyLogs,
): DailyLogEvent[] {
  return events.flatMap(event => {
    const other = others.find(({ date }) => date === event.date)
    const isOlder = other?.updatedAt && isBefore(event.createdAt!, other.updatedAt)
    // The answer to a change request always counts.
    if (!isOlder || !(event instanceof EditHeaderFields) || event.changeRequestId) return [event]
    // If the log was saved after one of the events, it no longer has the fields from before them.
    const known = before.find(
      ({ date, sourceSequenceNo: no }) =>
        date === event.date && !events.some(e => e.date === date && e.sequenceNo! <= no),
    )
    // A new day starts with the fields of the day before, which isn't a change by the driver.
    const initial = known ? [known] : [before, others].map(logs => findLogBefore(logs, event.date))
    const fields = event.payload.fields.filter(({ field }) => {
      const name = DailyLog.fieldPathFromSerializedKeyPath(field).split('.')[0] as keyof DailyLog
      return initial.some(log => (log ? recordEquals(other[name], log[name]) : !other[name]))
    })
    return fields.length > 0 ? [event.clone({ payload: event.payload.clone({ fields }) })] : []
  })
}

const findLogBefore = (logs: DailyLogs, day: string) => logs.findLast(({ date }) => date < day)
