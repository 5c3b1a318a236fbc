import { isBefore } from 'app/core/time/instant'
import type { DailyLog } from './DailyLog'
import type { ELDEvent } from './ELDEvents'
import { LogDate, type LogDay } from './LogDate'

/** A driver's logs, oldest first. */
type DailyLogs = readonly DailyLog[]
type EventTest = (event: ELDEvent, log: DailyLog) => boolean

interface FoundEvent {
  event: ELDEvent | null
  eventDailyLog: DailyLog | null
}

/** Returns the index of a date's log, or -1. */
export function findIndexForDate(logs: DailyLogs, date: string): number {
  return logs.findIndex(log => log.date === date)
}

/** Returns the index at which to insert a new log for a date. */
export function getNewIndexForDate(logs: DailyLogs, date: string): number {
  const index = logs.findLastIndex(log => log.date <= date)
  if (logs[index]?.date === date) throw new Error(`daily log already exists for date=${date}`)
  return index + 1
}

/**
 * Returns the index of the log that includes the time, or -1. If logs overlap, the later one
 * counts.
 */
export function findIndexForTime(logs: DailyLogs, time: Temporal.Instant): number {
  return logs.findLastIndex(
    ({ startTime, endTime }) => !isBefore(time, startTime) && isBefore(time, endTime),
  )
}

/**
 * Returns the time span of a date's log. If the log doesn't exist yet, this is the time that the
 * neighboring logs leave for it.
 */
export function getSlotForDate(logs: DailyLogs, carrier: LogDay, date: string) {
  const existing = findIndexForDate(logs, date)
  if (existing >= 0) {
    const { startTime, endTime } = logs[existing]
    return { exists: true, index: existing, startTime, endTime }
  }
  const index = getNewIndexForDate(logs, date)
  const [previous, next] = [logs[index - 1], logs[index]]
  const logDay = next ? (previous ?? next).carrier : carrier
  const dayAfter = LogDate.offset(date, 1)
  return {
    exists: false,
    index,
    startTime: findStart(date, logDay, previous),
    endTime: next?.date === dayAfter ? next.startTime : LogDate.start(dayAfter, logDay),
  }
}

/**
 * Returns the start of a date's log. If the carrier has changed its log days, the previous log may
 * end later than usual.
 */
export function findStart(date: string, logDay: LogDay, previous?: DailyLog): Temporal.Instant {
  const start = LogDate.start(date, logDay)
  const follows = previous?.date === LogDate.offset(date, -1)
  return previous && (follows || isBefore(start, previous.endTime)) ? previous.endTime : start
}

/**
 * Returns the date of the log that includes the time, or will include it once it's created. If
 * damage has left a gap between two logs, the gap belongs to the later one. That way, the day
 * always ends after the time.
 */
export function getDateForTime(logs: DailyLogs, carrier: LogDay, time: Temporal.Instant): string {
  const index = findIndexForTime(logs, time)
  if (index >= 0) return logs[index].date
  let date = LogDate.at(time, carrier)
  while (isBefore(time, getSlotForDate(logs, carrier, date).startTime)) {
    date = LogDate.offset(date, -1)
  }
  while (!isBefore(time, getSlotForDate(logs, carrier, date).endTime))
    date = LogDate.offset(date, 1)
  return date
}

/**
 * Returns the last event before the time that passes the test. If `inclusive`, an event at exactly
 * that time counts, too.
 */
export function findLastEvent(
  logs: DailyLogs,
  time: Temporal.Instant,
  test: EventTest,
  inclusive = false,
): ELDEvent | null {
  const isEarlier = ({ eventDateTime }: ELDEvent) =>
    inclusive ? !isBefore(time, eventDateTime) : isBefore(eventDateTime, time)
  const last = logs.findLastIndex(log => !isBefore(time, log.startTime))
  for (let index = last; index >= 0; index--) {
    const log = logs[index]
    const event = log.eldEvents.findLast(item => isEarlier(item) && test(item, log))
    if (event) return event
  }
  return null
}

/** Returns the first event after the time that passes the test. */
export function findNextEvent(
  logs: DailyLogs,
  time: Temporal.Instant,
  test: EventTest,
): ELDEvent | null {
  const next = logs.findIndex(log => !isBefore(log.startTime, time))
  for (const log of logs.slice(next < 0 ? -1 : Math.max(next - 1, 0))) {
    const event = log.eldEvents.find(item => isBefore(time, item.eventDateTime) && test(item, log))
    if (event) return event
  }
  return null
}

/** Returns the vehicle with this ID from the latest log that includes it. */
export function findVehicleByInstanceId(logs: DailyLogs, instanceId: string | null) {
  const log = logs.findLast(log => log.getVehicleByInstanceId(instanceId))
  return log?.getVehicleByInstanceId(instanceId)
}

/**
 * Returns the first event after the time that is active for the driver. Null as the type means any
 * type.
 */
export function findActiveEventAfterTime(
  logs: DailyLogs,
  time: Temporal.Instant,
  eventType: number | null = null,
): FoundEvent {
  for (const log of logs) {
    if (!isBefore(time, log.endTime)) continue
    const event = log.activeEldEvents.find(
      event => isBefore(time, event.eventDateTime) && hasType(event, eventType),
    )
    if (event) return { event, eventDailyLog: log }
  }
  return { event: null, eventDailyLog: null }
}

export function findLastActiveEventBeforeDate(
  logs: DailyLogs,
  date: string,
  eventType: number | null = null,
): FoundEvent {
  for (const log of logs.filter(log => log.date < date).reverse()) {
    const event = log.activeEldEvents.findLast(event => hasType(event, eventType))
    if (event) return { event, eventDailyLog: log }
  }
  return { event: null, eventDailyLog: null }
}

/** Returns the events after one time and up to another, regardless of their status. */
export function getEventsInTimeRange(
  logs: DailyLogs,
  from: Temporal.Instant,
  to: Temporal.Instant,
): ELDEvent[] {
  const first = logs.findLastIndex(log => !isBefore(from, log.startTime))
  return logs
    .slice(Math.max(first, 0))
    .filter(log => !isBefore(to, log.startTime))
    .flatMap(log => log.eldEvents)
    .filter(event => isBefore(from, event.eventDateTime) && !isBefore(to, event.eventDateTime))
}

export function getActiveEventsInTimeRange(
  logs: DailyLogs,
  from: Temporal.Instant,
  to: Temporal.Instant,
): ELDEvent[] {
  return getEventsInTimeRange(logs, from, to).filter(event => event.isActiveForDriver)
}

export function isLockedAtTime(logs: DailyLogs, time: Temporal.Instant): boolean {
  return logs[findIndexForTime(logs, time)]?.isLockedAtTime(time) ?? false
}

/** Returns the number of the latest daily log event in the logs, or `floor` if that is higher. */
export function getMaxSequenceNo(logs: DailyLogs, floor = 0): number {
  return Math.max(floor, ...logs.map(log => log.sourceSequenceNo))
}

/** Returns the highest number of any ELD event in the logs. */
export function getMaxEldSequenceNo(logs: DailyLogs): number {
  return Math.max(0, ...logs.map(log => log.maxEldSequenceNo))
}

function hasType(event: ELDEvent, eventType: number | null) {
  return eventType === null || event.eventType === eventType
}
