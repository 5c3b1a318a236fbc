import type { StorageOperation } from 'app/core/database'
import { formatInstant } from 'app/core/time/instant'
import { DailyLogCarrier, DailyLogDriver } from 'app/models/log/DailyLogParts'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { sortLogs } from 'app/models/log/dailyLogUtils'
import { LogDate } from 'app/models/log/LogDate'
import {
  Carrier,
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  User,
} from 'app/models/ModelRegistry'
import {
  getDailyLogEventsSinceSequenceNo,
  getMaxDailyLogSourceSequenceNo,
} from 'app/services/localStorage/dailyLogs'
import { readPart } from 'app/services/localStorage/damagedRows'
import { getModel } from 'app/services/localStorage/records'
import { replayEvents } from './replayEvents'

/** Without an id when nothing is left of the row. */
export type DamagedRow = Pick<DailyLog, 'id' | 'date'>

type Header = Pick<DailyLog, 'userId' | 'carrier' | 'driver'>

interface RestoredLogs {
  logs: DailyLogs
  incompleteDates: readonly string[]
  /** The last event that the stored logs hold. */
  storedSequenceNo: number
  /** As many ELD events may have been made until then. */
  eldSequenceNo: number
}

const { InitLog } = DailyLogEvents

/** Puts what is left of the damaged logs, given oldest first, beside those that can be read. */
export function restoreLogs(
  userId: number,
  readable: DailyLogs,
  damaged: readonly DamagedRow[],
): StorageOperation<RestoredLogs> {
  return async tx => {
    const header = await tx.dispatch(getPresentHeader(userId))
    const parts: (DailyLog | null)[] = []
    for (const row of damaged) {
      const part = await tx.dispatch(readLogPart(row, header))
      parts.push(part && withoutWrongNumbers([...readable, part]).at(-1)!)
    }
    const storedSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))

    let logs = readable
    let isWhole = true
    for (const [index, { id, date }] of damaged.entries()) {
      const events = await tx.dispatch(getEventsOfDate(userId, date))
      // What was carried over from an incomplete log is missing here, too.
      isWhole &&= await tx.dispatch(areComplete(userId, events, storedSequenceNo))
      const base = isWhole ? null : parts[index]
      const log = completeLog(logs, date, base, events, storedSequenceNo, header)
      if (log) logs = sortLogs([...logs, log.clone({ id })])
    }

    const known = [...readable, ...parts.filter(part => part !== null)]
    // Each ELD event is a daily log event as well, so that there can't have been more of them.
    const isCountLost = parts.some(part => !part?.maxEldSequenceNo)
    const eldSequenceNo = isCountLost ? storedSequenceNo : getLastEldSequenceNo(known)
    return {
      logs,
      incompleteDates: damaged.map(({ date }) => date),
      storedSequenceNo,
      eldSequenceNo,
    }
  }
}

/**
 * Each ELD event is a daily log event as well, so that a higher number is wrong. One that an event has got
 * after damage stays: the back-end counts on from it.
 */
export function withoutWrongNumbers(logs: DailyLogs): DailyLogs {
  const lastEventNo = findLastEventNo(logs)
  return logs.map(log =>
    log.maxEldSequenceNo > Math.max(log.sourceSequenceNo, lastEventNo)
      ? log.clone({ maxEldSequenceNo: 0 })
      : log,
  )
}

/** A damaged log may have a lower number than its events. */
export const getLastEldSequenceNo = (logs: DailyLogs) =>
  Math.max(DailyLog.getMaxEldSequenceNo(logs), findLastEventNo(logs))

const findLastEventNo = (logs: DailyLogs) =>
  Math.max(0, ...logs.flatMap(log => log.eldEvents.map(event => event.sequenceNo ?? 0)))

function readLogPart(
  { id, date }: DamagedRow,
  header: Header | null,
): StorageOperation<DailyLog | null> {
  return async tx => {
    if (id === null) return null
    const part = await tx.dispatch(readPart(DailyLog, id, { date }))
    if (part || !header) return part
    // Perhaps only its begin or end is lost.
    const [start, end] = [date, LogDate.offset(date, 1)].map(day =>
      LogDate.start(day, header.carrier),
    )
    const span = { startTime: formatInstant(start), endTime: formatInstant(end) }
    const log = await tx.dispatch(readPart(DailyLog, id, { date, ...span }))
    return log && log.eldEvents.length > 0 ? log : null
  }
}

/** What a log would begin with now. */
export function getPresentHeader(userId: number): StorageOperation<Header | null> {
  return async tx => {
    const user = await tx.dispatch(getModel(User, userId))
    const carrier = user?.carrierId && (await tx.dispatch(getModel(Carrier, user.carrierId)))
    if (!carrier) return null
    return {
      userId,
      carrier: DailyLogCarrier.fromCarrier(carrier),
      driver: DailyLogDriver.fromUser(user),
    }
  }
}

/** The events that this phone has recorded for a date. */
function getEventsOfDate(userId: number, date: string) {
  return getDailyLogEventsSinceSequenceNo(userId, 0).filter('date = @date', [date])
}

/**
 * The log of a date as it was after the event `lastSequenceNo`: `base`, which may be incomplete or
 * older, with the events that it lacks. Where no log is left to begin it like, it gets the header. Null
 * when nothing is known of that day.
 */
function completeLog(
  logs: DailyLogs,
  date: string,
  base: DailyLog | null,
  events: readonly DailyLogEvent[],
  lastSequenceNo: number,
  header: Header | null,
): DailyLog | null {
  if (!base && events.length === 0) return null
  const index = logs.findLastIndex(log => log.date < date) + 1
  const isEmpty = !base || base.eldEvents.length === 0
  const missing = events.filter(
    ({ sequenceNo }) =>
      sequenceNo! <= lastSequenceNo && (isEmpty || sequenceNo! > base.sourceSequenceNo),
  )
  if (base && missing.length === 0) return base

  const start =
    base || missing[0] instanceof InitLog
      ? []
      : beginLike(logs[index - 1] ?? logs[index] ?? header, date)
  const before = logs
    .slice(0, index)
    .slice(-1)
    .map(log => log.clone({ sourceSequenceNo: 0, maxEldSequenceNo: 0 }))
  const reset = isEmpty ? { sourceSequenceNo: 0, maxEldSequenceNo: 0 } : { sourceSequenceNo: 0 }
  const result = replayEvents(
    base ? [...before, base.clone(reset)] : before,
    // The events of other days are missing between them.
    [...start, ...missing].map((event, i) => event.clone({ sequenceNo: i + 1 })),
  )
  const log = result.find(log => log.date === date)
  if (!log) return null
  return log.clone({
    initialSequenceNo: base ? base.initialSequenceNo : events[0].sequenceNo,
    sourceSequenceNo: Math.max(base?.sourceSequenceNo ?? 0, missing.at(-1)?.sequenceNo ?? 0),
    maxEldSequenceNo: Math.max(base?.maxEldSequenceNo ?? 0, log.maxEldSequenceNo),
  })
}

/** For a day that was begun on another phone. */
function beginLike(neighbour: Header | null, date: string): DailyLogEvent[] {
  if (!neighbour) return []
  const { carrier, driver, userId } = neighbour
  return [new InitLog({ date, userId, payload: new InitLog.Payload({ carrier, driver }) })]
}

/** Whether the events make up their log: from its begin on, none of the driver's is missing. */
function areComplete(
  userId: number,
  [first]: readonly DailyLogEvent[],
  lastSequenceNo: number,
): StorageOperation<boolean> {
  return async tx => {
    if (!(first instanceof InitLog)) return false
    const since = getDailyLogEventsSinceSequenceNo(userId, first.sequenceNo! - 1)
    const events = await tx.dispatch(since.filter('sequenceNo <= @last', [lastSequenceNo]))
    return events.length > lastSequenceNo - first.sequenceNo!
  }
}
