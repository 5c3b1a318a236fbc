import { isBefore } from 'app/core/time/instant'
import type { DailyLogLock } from 'app/models/log/DailyLogParts'
import { LockReasons } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedDailyLog,
  convertDailyLog,
  convertLogDay,
} from 'app/models/log/dailyLogUtils'
import { EventType } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog } from 'app/models/ModelRegistry'
import type { EditedEvent } from 'app/reducers/wizard/reviewLog'
import type { State } from 'app/types'

/** A period of driving, from the event being edited to the next duty status. */
export interface DrivingSpan {
  event: EditedEvent
  /** The log that contains the event. */
  log: DailyLog
  startTime: Temporal.Instant
  /** The current time, if the driving continues. */
  endTime: Temporal.Instant
  /** All days that the driving touches. The first one includes the edits made so far. */
  days: readonly ConvertedDailyLog[]
}

/** Returns the driving that starts with the event, or null if the event or its log is missing. */
export function findDrivingSpan(
  dailyLogs: State['dailyLogs'],
  logDate: string,
  events: readonly EditedEvent[],
  sequenceNo: number,
  now: Temporal.Instant,
): DrivingSpan | null {
  const log = dailyLogs.byDate[logDate]
  const event = events.find(event => event.sequenceNo === sequenceNo)
  if (!log || !event) return null
  const startTime = isBefore(event.time, log.startTime) ? log.startTime : event.time
  const next = DailyLog.findActiveEventAfterTime(
    dailyLogs.all,
    startTime,
    EventType.DutyStatusChange,
  )
  const day = { ...convertDailyLog(log, dailyLogs, false), dutyStatusEvents: events }
  const last = events.findLast(({ isUnidentified }) => !isUnidentified) ?? event
  const lastDate = next.eventDailyLog?.date ?? dailyLogs.today?.date ?? logDate
  const days: ConvertedDailyLog[] = [day]
  for (let date = LogDate.offset(logDate, 1); date <= lastDate; date = LogDate.offset(date, 1)) {
    // Show the day as it will be once the edits are recorded.
    days.push({ ...convertLogDay(date, dailyLogs), initialDutyStatus: last.dutyStatus })
  }
  return {
    event,
    log,
    startTime,
    endTime: next.event?.eventDateTime ?? now,
    days,
  }
}

/** Returns the locks on parts of the driving that are offered to the co-driver. */
export function findPendingTransfers({ event, log, endTime }: DrivingSpan): DailyLogLock[] {
  return log.locks.filter(
    lock =>
      lock.isActive &&
      lock.reason === LockReasons.CO_DRIVER_DRIVING_TIME &&
      !isBefore(lock.startTime!, event.time) &&
      !isBefore(endTime, lock.endTime!),
  )
}
