import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { isBefore } from 'app/core/time/instant'
import { DutyStatusError } from 'app/models/log/DutyStatusError'
import {
  describeStatusAt,
  hasRecordedDrivingAt,
  isStatusChange,
} from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { followsLast, getLogNow } from 'app/models/log/logClock'
import { getStatusTime } from 'app/models/log/recordingTime'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { isSameLag } from 'app/models/vehicle/moduleClock'
import type { State } from 'app/types'

/** Returns the start time of a status that the driver chooses now. */
export const getChoiceTime = (state: State) => getStatusTime(state.dailyLogs.all, getLogNow(state))

/**
 * Returns the time from which a change of the current status counts. If the clock was set back or
 * replaced since the last change, the new change must still come after it. Otherwise the old status
 * would continue, and the driver wouldn't notice.
 */
export function followLastChange(
  { dailyLogs }: DailyLogUpdater,
  time: Temporal.Instant,
  byDriver: boolean,
): Temporal.Instant {
  for (const log of dailyLogs.toReversed()) {
    const last = log.activeEldEvents.findLast(isStatusChange)
    if (!last) continue
    const leadMs = last.eventDateTime.epochMilliseconds - time.epochMilliseconds
    if (followsLast(leadMs)) return last.eventDateTime
    if (leadMs <= 0 || !byDriver) return time
    throw new DutyStatusError(DutyStatusError.LaterChange, {
      message: `Your log already has ${describeStatusAt(log, last.eventDateTime)}, which is in the future. Please check your phone's date and time. If they are correct, correct that entry first.`,
    })
  }
  return time
}

/**
 * Returns true if statuses follow `time`, but only ones that the driver chose while the clock was
 * ahead. Returns false if recorded driving is in force at that time, or if the day is signed or
 * locked.
 */
export function isBeforeChoice(
  { dailyLogs }: DailyLogUpdater,
  log: DailyLog,
  time: Temporal.Instant,
) {
  const later = dailyLogs
    .flatMap(({ activeEldEvents }) => activeEldEvents)
    .filter(event => isStatusChange(event) && isBefore(time, event.eventDateTime))
  const isChoice = ({ eventType, eventRecordOrigin, eventDateTime }: ELDEvent) =>
    eventType === EventType.DutyStatusChange &&
    eventRecordOrigin === EventRecordOrigin.DriverEdit &&
    !isSameLag(eventDateTime.epochMilliseconds, time.epochMilliseconds)
  const isOpen =
    !log.isSigned && !log.isLockedAtTime(time) && !hasRecordedDrivingAt(dailyLogs, time)
  return isOpen && later.length > 0 && later.every(isChoice)
}
