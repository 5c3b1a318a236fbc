import type { StorageOperation } from 'app/core/database'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { getMaxEldSequenceNo } from 'app/models/log/dailyLogReducer/initLog'
import { DailyLog, type DailyLogEvent, DailyLogEvents } from 'app/models/ModelRegistry'
import {
  getDailyLogEventsSinceSequenceNo,
  getLastSequenceNo,
  getMaxDailyLogSourceSequenceNo,
} from 'app/services/localStorage/dailyLogs'
import { readPart } from 'app/services/localStorage/damagedRows'
import { findModels } from 'app/services/localStorage/queries'
import { replayEvents } from './replayEvents'

export type DamagedRow = Pick<DailyLog, 'id' | 'date'>

interface RestoredLogs {
  logs: DailyLogs
  lostDates: readonly string[]
  /** The last event that the stored logs hold. */
  storedSequenceNo: number
  /** Numbers up to these may have been given already. */
  sequenceNo: number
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
    const parts: (DailyLog | null)[] = []
    for (const { id } of damaged) parts.push(await tx.dispatch(readPart(DailyLog, id!)))
    const storedSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))

    let logs = readable
    const lostDates: string[] = []
    for (const [index, { id, date }] of damaged.entries()) {
      const events = await tx.dispatch(getEventsOfDate(userId, date))
      // What was carried over from a lost log is missing here, too.
      const isWhole =
        lostDates.length === 0 &&
        (await tx.dispatch(areComplete(userId, id!, events, storedSequenceNo)))
      if (!isWhole) lostDates.push(date)
      const log = completeLog(logs, date, isWhole ? null : parts[index], events, storedSequenceNo)
      if (log) logs = insertLog(logs, log.clone({ id }))
    }

    const sequenceNo = await tx.dispatch(getLastSequenceNo(userId))
    const known = [...readable, ...parts.filter(part => part !== null)]
    // Each ELD event is a daily log event as well, so that there can't have been more of them.
    const isCountLost = parts.some(part => !part?.maxEldSequenceNo)
    const eldSequenceNo = isCountLost ? storedSequenceNo : getMaxEldSequenceNo(known)
    return { logs, lostDates, storedSequenceNo, sequenceNo, eldSequenceNo }
  }
}

/** The events that this phone has recorded for a date. */
export function getEventsOfDate(userId: number, date: string) {
  return getDailyLogEventsSinceSequenceNo(userId, 0).filter('date = @date', [date])
}

/**
 * The log of a date as it was after the event `lastSequenceNo`: `base`, which may be incomplete or
 * older, with the events that it lacks. Null when nothing is known of that day.
 */
export function completeLog(
  logs: DailyLogs,
  date: string,
  base: DailyLog | null,
  events: readonly DailyLogEvent[],
  lastSequenceNo: number,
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
    base || missing[0] instanceof InitLog ? [] : beginLike(logs[index - 1] ?? logs[index], date)
  const before = logs
    .slice(0, index)
    .slice(-1)
    .map(log => log.clone({ sourceSequenceNo: 0, maxEldSequenceNo: 0 }))
  const result = replayEvents(
    base ? [...before, base.clone({ sourceSequenceNo: 0 })] : before,
    // The events of other days are missing between them.
    [...start, ...missing].map((event, i) => event.clone({ sequenceNo: i + 1 })),
  )
  const log = result.find(log => log.date === date)
  return (
    log?.clone({
      initialSequenceNo: base ? base.initialSequenceNo : events[0].sequenceNo,
      sourceSequenceNo: Math.max(base?.sourceSequenceNo ?? 0, missing.at(-1)?.sequenceNo ?? 0),
    }) ?? null
  )
}

export function insertLog(logs: DailyLogs, log: DailyLog): DailyLogs {
  const others = logs.filter(({ date }) => date !== log.date)
  const index = others.findLastIndex(({ date }) => date < log.date) + 1
  return [...others.slice(0, index), log, ...others.slice(index)]
}

/** For a day that was begun on another phone. */
function beginLike(neighbour: DailyLog | undefined, date: string): DailyLogEvent[] {
  if (!neighbour) return []
  const { carrier, driver, userId } = neighbour
  return [new InitLog({ date, userId, payload: new InitLog.Payload({ carrier, driver }) })]
}

/** Whether the events make up the stored log: from its begin on, none of the driver's is missing. */
function areComplete(
  userId: number,
  id: number,
  [first]: readonly DailyLogEvent[],
  lastSequenceNo: number,
): StorageOperation<boolean> {
  return async tx => {
    if (!(first instanceof InitLog)) return false
    const olderLog = findModels(DailyLog)
      .onlyFields('id')
      .filter('id = @id', [id])
      .filter('sourceSequenceNo < @first', [first.sequenceNo])
    // The day was begun here again, since another phone's log of it didn't come.
    if ((await tx.dispatch(olderLog)).length > 0) return false
    const since = getDailyLogEventsSinceSequenceNo(userId, first.sequenceNo! - 1)
    const events = await tx.dispatch(since.filter('sequenceNo <= @last', [lastSequenceNo]))
    return events.length > lastSequenceNo - first.sequenceNo!
  }
}
