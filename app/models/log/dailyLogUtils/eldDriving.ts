import { isBefore } from 'app/core/time/instant'
import { DutyStatus, DutyStatusEventTypes, EventSources } from 'app/models/log/dailyLogConstants'
import type { ConvertedDailyLog } from './convertDailyLog'
import type { DutyStatusEvent } from './dutyStatusEvents'

type Origin = Pick<
  DutyStatusEvent,
  'dutyStatus' | 'originalEventSource' | 'originalEventDutyStatus'
>

/**
 * Returns true for driving that was recorded, not entered by the driver. By law, it can't be
 * shortened. A driver who logs without an ELD has none.
 */
export function isEldDriving(
  { dutyStatus, originalEventSource, originalEventDutyStatus }: Origin,
  isELogging: boolean,
) {
  if (isELogging || dutyStatus !== DutyStatus.Driving) return false
  if (!originalEventSource || !originalEventDutyStatus) return true
  return (
    originalEventSource !== EventSources.Driver && originalEventDutyStatus === DutyStatus.Driving
  )
}

/** Oldest first. */
type Days = readonly ConvertedDailyLog[]

/**
 * Returns the driving that continues after a time: recorded driving, or any driving that starts at
 * exactly that time.
 */
export function findContinuedDriving(days: Days, time: Temporal.Instant) {
  const last = days
    .flatMap(getOwnEvents)
    .findLast(
      event =>
        event.eventType === DutyStatusEventTypes.DutyStatusChange && !isBefore(time, event.time),
    )
  const status = last ?? (days[0] && getInitialStatus(days[0]))
  const startsDriving = last?.dutyStatus === DutyStatus.Driving && last.time.equals(time)
  return startsDriving || (status && isEldDriving(status, false))
    ? { sequenceNo: last?.sequenceNo ?? null }
    : null
}

/**
 * Statuses that were recorded together can start up to this long after each other. A gap this short
 * is no lost driving.
 */
const momentMs = 1000

/** Returns true if a change has removed some of the recorded driving from the days. */
export function hasLostDriving(before: Days, after: Days) {
  const spans = getSpans(after)
  return getSpans(before).some(([start, end]) => {
    let covered = start
    for (const [from, to] of spans) if (from <= covered) covered = Math.max(covered, to)
    return covered + momentMs < end
  })
}

/** Returns the start and end of each stretch of recorded driving, in epoch milliseconds. */
function getSpans(days: Days) {
  return days.flatMap(day => {
    const statuses = [getInitialStatus(day), ...getOwnEvents(day)]
    return statuses.flatMap((status, index) => {
      const end = statuses[index + 1]?.time ?? day.logEndTime
      return isEldDriving(status, false)
        ? [[status.time.epochMilliseconds, end.epochMilliseconds] as const]
        : []
    })
  })
}

const getOwnEvents = ({ dutyStatusEvents }: ConvertedDailyLog): readonly DutyStatusEvent[] =>
  dutyStatusEvents.filter(event => !event.isUnidentified)

const getInitialStatus = (day: ConvertedDailyLog) => ({
  time: day.logStartTime,
  dutyStatus: day.initialDutyStatus,
  originalEventSource: day.initialDutyStatusSource,
  originalEventDutyStatus: day.initialDSSourceEventDutyStatus,
})
