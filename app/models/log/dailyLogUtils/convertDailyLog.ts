import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { DailyLog } from 'app/models/ModelRegistry'
import { mapDutyStatus } from './dutyStatus'
import {
  type DutyStatusEvent,
  describeOriginal,
  type EventSource,
  getDutyStatusEvents,
} from './dutyStatusEvents'

/** A log as the screens show it. */
export interface ConvertedDailyLog {
  date: string
  logStartTime: Temporal.Instant
  logEndTime: Temporal.Instant
  timezone: string
  /** When the carrier's days start, "HH:mm:ss". */
  startTime: string
  initialDutyStatus: DutyStatus
  initialDutyStatusEventCodes: DutyStatusEvent['eventCodes']
  /** Who recorded the initial duty status, and which status it was, before any edits. */
  initialDutyStatusSource: EventSource | null
  initialDSSourceEventDutyStatus: DutyStatus
  dutyStatusEvents: readonly DutyStatusEvent[]
  isSigned: boolean
  /** True if there is no log for the day. The day is shown anyway. */
  absent: boolean
}

type DailyLogs = { all: readonly DailyLog[] } | null
interface LogBook {
  all: readonly DailyLog[]
  byDate: Readonly<Record<string, DailyLog>>
  today: DailyLog | null
}
type MaybeLog = DailyLog | null | undefined

/**
 * Converts a log for the screens. If the store's daily logs are given, the result also says where
 * the initial duty status comes from.
 */
export function convertDailyLog(
  log: DailyLog,
  dailyLogs?: DailyLogs,
  withEvents?: boolean,
): ConvertedDailyLog
export function convertDailyLog(
  log: MaybeLog,
  dailyLogs?: DailyLogs,
  withEvents?: boolean,
): ConvertedDailyLog | null
export function convertDailyLog(
  log: MaybeLog,
  dailyLogs: DailyLogs = null,
  withEvents = true,
): ConvertedDailyLog | null {
  if (!log) return null
  const { date, initialDutyStatus, initialUseType } = log
  const initial = dailyLogs && getInitialDutyStatusInfo(date, dailyLogs.all)
  return {
    date,
    logStartTime: log.startTime,
    logEndTime: log.endTime,
    timezone: log.timezone,
    startTime: log.carrier.startTime,
    initialDutyStatus: mapDutyStatus(initialDutyStatus, initialUseType),
    initialDutyStatusEventCodes: { type: initialUseType, status: initialDutyStatus },
    initialDutyStatusSource: initial?.initialDutyStatusSource ?? null,
    initialDSSourceEventDutyStatus: initial?.initialDSSourceEventDutyStatus ?? DutyStatus.Invalid,
    dutyStatusEvents: withEvents ? getDutyStatusEvents(log) : [],
    isSigned: log.isSigned,
    absent: false,
  }
}

/** Converts all logs of a driver. */
export const convertDailyLogs = (all: readonly DailyLog[]) =>
  all.map(log => convertDailyLog(log, { all }))

/**
 * Returns a day for the screens, even if it has no log. The last status before that day then
 * continues all day.
 */
export function convertLogDay(date: string, dailyLogs: LogBook): ConvertedDailyLog {
  const { all, byDate, today } = dailyLogs
  if (byDate[date]) return convertDailyLog(byDate[date], dailyLogs)
  const { carrier } = all.findLast(log => log.date < date) ?? today!
  const { startTime, endTime } = DailyLog.getSlotForDate(all, today!.carrier, date)
  const { code, ...initial } = getInitialDutyStatusInfo(date, all)
  return {
    date,
    logStartTime: startTime,
    logEndTime: endTime,
    timezone: carrier.timezone,
    startTime: carrier.startTime,
    ...initial,
    initialDutyStatusEventCodes: { type: code.useType, status: code.dutyStatus },
    dutyStatusEvents: [],
    isSigned: false,
    absent: true,
  }
}

/**
 * Returns the duty status at the start of a day, with or without a log, and where it comes from.
 */
export function getInitialDutyStatusInfo(date: string, logs: readonly DailyLog[]) {
  const { event, eventDailyLog } = DailyLog.findLastActiveEventBeforeDate(
    logs,
    date,
    EventType.DutyStatusChange,
  )
  const original = event && eventDailyLog && describeOriginal(event, eventDailyLog)
  const code = getInitialCodes(date, logs)
  return {
    initialDutyStatus: mapDutyStatus(code.dutyStatus, code.useType),
    initialDutyStatusSource: original?.source ?? null,
    initialDSSourceEventDutyStatus: original?.dutyStatus ?? DutyStatus.OffDuty,
    code,
  }
}

/**
 * Returns the codes at the start of a day. They are taken from the logs, because the use type may
 * have changed since the last duty status event.
 */
function getInitialCodes(date: string, logs: readonly DailyLog[]) {
  const log = logs.find(log => log.date === date)
  if (log) return { dutyStatus: log.initialDutyStatus, useType: log.initialUseType }
  const earlier = logs.findLast(log => log.date < date)
  return {
    dutyStatus: earlier?.currentDutyStatus ?? EventCode.DutyStatusChange.OffDuty,
    useType: earlier?.currentUseType ?? EventCode.UseTypeChange.Normal,
  }
}
