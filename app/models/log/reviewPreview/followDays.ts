/*
 * Passes the status at the end of one day on to the next, from the oldest day forward. The
 * previous day comes from the result built so far, so a change also travels through days without
 * events. Both lists must match index by index.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import type { ConvertedDailyLog } from 'app/models/log/dailyLogUtils'
import { followCodes } from './followCodes'

export type Days = readonly ConvertedDailyLog[]

/**
 * Makes the day after a changed one start in the status in which the changed day now ends. Other
 * days stay the same objects.
 */
export function followDays(days: Days, changed: Days): Days {
  const preview: ConvertedDailyLog[] = []
  for (const [index, day] of changed.entries()) {
    const previous = preview.at(-1)
    // A different object marks the previous day as changed, either by the caller or in the last
    // round.
    const follows = previous && previous !== days[index - 1]
    if (!follows && day === days[index]) {
      preview.push(day)
      continue
    }
    const next = follows ? { ...day, ...continueAfter(previous) } : day
    preview.push({ ...next, dutyStatusEvents: followCodes(next.dutyStatusEvents, next) })
  }
  return preview
}

function continueAfter(previous: ConvertedDailyLog): Partial<ConvertedDailyLog> {
  // Unidentified events are skipped, so they don't decide how the next day starts.
  const last = previous.dutyStatusEvents.findLast(event => !event.isUnidentified)
  return {
    initialDutyStatus: last?.dutyStatus ?? previous.initialDutyStatus,
    initialDutyStatusEventCodes: last?.eventCodes ?? previous.initialDutyStatusEventCodes,
    initialDutyStatusSource: last
      ? (last.originalEventSource ?? null)
      : previous.initialDutyStatusSource,
    initialDSSourceEventDutyStatus: last
      ? (last.originalEventDutyStatus ?? DutyStatus.Invalid)
      : previous.initialDSSourceEventDutyStatus,
  }
}
