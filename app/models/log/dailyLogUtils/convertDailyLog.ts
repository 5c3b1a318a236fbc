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
  /** What the first of the edits recorded that led to the initial duty status. */
  initialDutyStatusSource: EventSource | null
  initialDSSourceEventDutyStatus: DutyStatus
  dutyStatusEvents: readonly DutyStatusEvent[]
  isSigned: boolean
  /** There is no such log; the day is shown all the same. */
  absent: boolean
}

type DailyLogs = { all: readonly DailyLog[] } | null
interface LogBook {
  all: readonly DailyLog[]
  byDate: Readonly<Record<string, DailyLog>>
  today: DailyLog | null
}
type MaybeLog = DailyLog | null | undefined

/** With the daily logs of the store, it is also told where the initial duty status comes from. */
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

/** All logs of a driver. */
export const convertDailyLogs = (all: readonly DailyLog[]) =>
  all.map(log => convertDailyLog(log, { all }))

/** A date as the screens show it, also one without a log: it goes on in the last status before. */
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

/** The duty status in which a day starts, with or without a log, and where it comes from. */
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

/** A log may have changed the use type alone since the last duty status was recorded. */
function getInitialCodes(date: string, logs: readonly DailyLog[]) {
  const log = logs.find(log => log.date === date)
  if (log) return { dutyStatus: log.initialDutyStatus, useType: log.initialUseType }
  const earlier = logs.findLast(log => log.date < date)
  return {
    dutyStatus: earlier?.currentDutyStatus ?? EventCode.DutyStatusChange.OffDuty,
    useType: earlier?.currentUseType ?? EventCode.UseTypeChange.Normal,
  }
}
