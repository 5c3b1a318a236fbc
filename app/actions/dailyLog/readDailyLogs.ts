import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { EventTypes, MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog, type DailyLogEvent } from 'app/models/ModelRegistry'
import { getAppState } from 'app/services/localStorage/appState'
import {
  getDailyLogEventsSinceSequenceNo,
  getLastDailyLogFields,
  getLastDailyLogs,
  getLastSequenceNo,
  getMaxDailyLogSourceSequenceNo,
  getUnsentDailyLogEvents,
  mendDailyLogDates,
} from 'app/services/localStorage/dailyLogs'
import { replayEvents, reserveEldNumbers } from './replayEvents'
import {
  type DamagedRow,
  getLastEldSequenceNo,
  getPresentHeader,
  restoreLogs,
  withoutWrongNumbers,
} from './restoreLogs'

export interface StoredLogs {
  logs: DailyLogs
  /**
   * The days whose logs may lack what the back-end has: those of damaged logs, those with events that it
   * would refuse, as it has passed their numbers, or all while its logs are awaited. What is here is for
   * the driver to see, and must not replace the whole log there.
   */
  incompleteDates: readonly string[]
  /**
   * New events get higher numbers. No log has it when it is kept for an incomplete day, or was that of a
   * lost event: a log with a new number would count as changed, and go up.
   */
  lastSequenceNo: number
}

const logger = getLogger('app.actions.dailyLog')

/**
 * A driver's logs as stored, with the events that came after them. What is damaged is reported and
 * left out: an officer may be waiting for the rest. The numbers it had stay taken.
 */
export const readDailyLogs =
  (userId: number): StorageOperation<StoredLogs> =>
  async tx => {
    await tx.dispatch(mendDailyLogDates(userId))
    const refusedDates = await tx.dispatch(findRefusedDates(userId))
    const count = await tx.dispatch(countDays(userId))
    const stored = await tx.dispatch(getLastDailyLogs(userId, count))
    const complete = stored.filter(({ date }) => !refusedDates.includes(date))
    const readable = withoutWrongNumbers(complete)
    const allDamaged = await tx.dispatch(findDamagedLogs(userId, readable, refusedDates, count))
    const damaged = allDamaged.slice(-count)
    const olderDates = allDamaged.slice(0, -count).map(({ date }) => date)
    const restored =
      damaged.length > 0
        ? await tx.dispatch(restoreLogs(userId, readable, damaged))
        : describeLogs(readable)
    const { incompleteDates, storedSequenceNo } = restored
    logger.debug(`loaded daily logs with maxSequenceNo=${storedSequenceNo}`)
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, storedSequenceNo)
    const events = await tx.dispatch(newEvents)
    // Else what this phone has recorded on an older day would pass for its whole log.
    const logs = replayEvents(
      restored.logs,
      events.filter(({ date }) => !olderDates.includes(date)),
    )

    // What can't be read any more has had its numbers, too.
    const lastSequenceNo = await tx.dispatch(getLastSequenceNo(userId))
    const types = (await tx.dispatch(newEvents.onlyFields('type'))).filter(isTypeKnown)
    const areAllKnown = storedSequenceNo + types.length >= lastSequenceNo
    const lastEldSequenceNo = Math.max(
      areAllKnown
        ? restored.eldSequenceNo + types.filter(isEldEvent).length
        : // Each ELD event is a daily log event as well, so that there can't have been more of them.
          lastSequenceNo,
      // Earlier damage may have raised their numbers.
      DailyLog.getMaxEldSequenceNo(logs) +
        countLostEvents(events, storedSequenceNo, lastSequenceNo),
    )
    const areAwaited = (await tx.dispatch(getAppState(`awaitedLogs:${userId}`))) !== null
    return {
      logs: reserveEldNumbers(logs, lastEldSequenceNo),
      incompleteDates: areAwaited ? await tx.dispatch(listDates(userId, logs)) : incompleteDates,
      lastSequenceNo,
    }
  }

/**
 * How many of the newest logs count. What a clock ahead has begun, or may have, takes no earlier day's
 * place, nor do those of weeks without a network that have not gone up.
 */
export const countDays =
  (userId: number): StorageOperation<number> =>
  async tx => {
    const header = await tx.dispatch(getPresentHeader(userId))
    const sentNo = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? Infinity
    const fields = getLastDailyLogFields(userId, undefined, 'date', 'sourceSequenceNo')
    const rows = await tx.dispatch(fields)
    const today = header && LogDate.today(header.carrier)
    // To a clock that begins anew without a network, those of years would be later ones.
    const newest = rows.slice(0, MaxDaysToSync)
    const later = today ? newest.filter(({ date }) => date > today) : []
    const lastUnsent = rows.findLastIndex(({ sourceSequenceNo: no }) => no > sentNo)
    return MaxDaysToSync + Math.max(later.length, lastUnsent + 1)
  }

const findRefusedDates =
  (userId: number): StorageOperation<string[]> =>
  async tx => {
    const sentNo = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    const refused = getUnsentDailyLogEvents(userId).filter('sequenceNo <= @sentNo', [sentNo])
    return (await tx.dispatch(refused)).map(({ date }) => date)
  }

/** Those after the last known ELD event, which may all have been such events. */
function countLostEvents(events: readonly DailyLogEvent[], storedNo: number, lastNo: number) {
  const knownNo = events.findLast(isEldEvent)?.sequenceNo ?? storedNo
  return lastNo - knownNo - events.filter(event => event.sequenceNo! > knownNo).length
}

/** With the latest days that have no log here, since the back-end may have one. */
const listDates =
  (userId: number, logs: DailyLogs): StorageOperation<string[]> =>
  async tx => {
    const header = await tx.dispatch(getPresentHeader(userId))
    const latest = header ? LogDate.latest(MaxDaysToSync, header.carrier) : []
    return [...new Set([...latest, ...logs.map(({ date }) => date)])]
  }

const isTypeKnown = ({ type }: Pick<DailyLogEvent, 'type'>) =>
  (Object.values(EventTypes) as unknown[]).includes(type)

const isEldEvent = ({ type }: Pick<DailyLogEvent, 'type'>) => type === EventTypes.ADD_ELD_EVENT

/** Oldest first. */
function findDamagedLogs(
  userId: number,
  readable: DailyLogs,
  refusedDates: readonly string[],
  count: number,
): StorageOperation<DamagedRow[]> {
  return async tx => {
    const known = new Set(readable.map(({ date }) => date))
    const damaged: DamagedRow[] = []
    const add = (id: number | null, date: string) => {
      // Of a row whose begin is lost, too, nobody knows the day.
      if (date && !known.has(date)) damaged.push({ id, date })
      known.add(date)
    }
    const rows = await tx.dispatch(getLastDailyLogFields(userId, count, 'id', 'date'))
    for (const { id, date } of rows) add(id, date)
    for (const date of refusedDates) add(null, date)
    // Of a lost row, events may be left that came after all the others.
    const lastSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, lastSequenceNo)
    // A day that the back-end has may have more there, from another phone.
    const sent = await tx.dispatch(newEvents.filter('isSent = 1').onlyFields('date'))
    for (const { date } of sent) add(null, date)
    // One that can't be read begins no log.
    const begins = await tx.dispatch(newEvents.filter('type = @type', [EventTypes.INIT_LOG]))
    for (const { date, id } of await tx.dispatch(newEvents.onlyFields('date', 'id'))) {
      if (begins.some(event => event.id === id)) known.add(date)
      else add(null, date)
    }
    return damaged.sort((a, b) => (a.date < b.date ? -1 : 1))
  }
}

function describeLogs(logs: DailyLogs) {
  const storedSequenceNo = DailyLog.getMaxSequenceNo(logs)
  return {
    logs,
    incompleteDates: [],
    storedSequenceNo,
    eldSequenceNo: getLastEldSequenceNo(logs),
  }
}
