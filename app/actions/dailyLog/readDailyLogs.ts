import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { EventTypes, MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { type DailyLogs, dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { getMaxEldSequenceNo, initLog } from 'app/models/log/dailyLogReducer/initLog'
import { DailyLog, type DailyLogEvent, DailyLogEvents } from 'app/models/ModelRegistry'
import {
  getDailyLogEventsSinceSequenceNo,
  getLastDailyLogFields,
  getLastDailyLogs,
} from 'app/services/localStorage/dailyLogs'

type Mark = Pick<DailyLog, 'id' | 'date' | 'sourceSequenceNo'>

const { AddEldEvent, InitLog } = DailyLogEvents

const logger = getLogger('app.actions.dailyLog')

/**
 * A driver's logs as stored, with the events that came after them. What is damaged is reported and
 * left out: an officer may be waiting for the rest. The numbers it had stay taken.
 */
export const readDailyLogs =
  (userId: number): StorageOperation<DailyLogs> =>
  async tx => {
    const stored = await tx.dispatch(getLastDailyLogs(userId, MaxDaysToSync))
    const marks = await tx.dispatch(
      getLastDailyLogFields(userId, MaxDaysToSync, 'id', 'date', 'sourceSequenceNo'),
    )
    const maxSequenceNo = Math.max(0, ...marks.map(mark => mark.sourceSequenceNo))
    logger.debug(`loaded daily logs with maxSequenceNo=${maxSequenceNo}`)
    const lost = marks.filter(({ id }) => !stored.some(log => log.id === id)).reverse()
    let logs: DailyLogs = stored
    for (const mark of lost) {
      const known = getDailyLogEventsSinceSequenceNo(userId, 0)
        .filter('date = @date', [mark.date])
        .filter('sequenceNo <= @maxSequenceNo', [maxSequenceNo])
      logs = restoreLog(logs, mark, await tx.dispatch(known))
    }
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, maxSequenceNo)
    logs = applyPending(logs, await tx.dispatch(newEvents))

    const numbers = await tx.dispatch(newEvents.onlyFields('sequenceNo', 'type'))
    const eldNumbers = numbers.filter(({ type }) => type === EventTypes.ADD_ELD_EVENT)
    const eldMarks = await tx.dispatch(
      getLastDailyLogFields(userId, MaxDaysToSync, 'maxEldSequenceNo'),
    )
    return reserveNumbers(
      logs,
      numbers.at(-1)?.sequenceNo ?? maxSequenceNo,
      Math.max(0, ...eldMarks.map(mark => mark.maxEldSequenceNo)) + eldNumbers.length,
    )
  }

/** Makes a lost log again from the events of its day, if this phone has recorded them all. */
function restoreLog(logs: DailyLogs, mark: Mark, events: readonly DailyLogEvent[]): DailyLogs {
  if (!(events[0] instanceof InitLog)) return logs
  const index = logs.findLastIndex(log => log.date < mark.date) + 1
  const before = logs.slice(0, index).slice(-1)
  const restored = applyEvents(
    before.map(log => log.clone({ sourceSequenceNo: 0, maxEldSequenceNo: 0 })),
    // Numbered anew, since events of other days may have the numbers in between.
    events.map((event, i) => event.clone({ sequenceNo: i + 1 })),
  )
  const log = restored[before.length]
  if (!log) return logs
  const { sequenceNo: initialSequenceNo } = events[0]
  return [...logs.slice(0, index), log.clone({ ...mark, initialSequenceNo }), ...logs.slice(index)]
}

function applyPending(logs: DailyLogs, events: readonly DailyLogEvent[]) {
  if (events.length === 0) return logs
  logger.debug(`applying ${events.length} pending events:`)
  for (const { sequenceNo, type, date } of events) {
    logger.debug(`  ${sequenceNo}, ${type}, ${date}`)
  }
  const result = applyEvents(logs, events)
  logger.debug(`applied extra events, maxSequenceNo=${DailyLog.getMaxSequenceNo(result)}`)
  return result
}

function applyEvents(logs: DailyLogs, events: readonly DailyLogEvent[]) {
  return events.reduce((current, event) => {
    try {
      return applyEvent(current, event)
    } catch {
      // The reducer has reported it.
      return current
    }
  }, logs)
}

function applyEvent(logs: DailyLogs, event: DailyLogEvent) {
  // Where the logs begin, nothing is missing before the first event, whatever its number.
  if (logs.length === 0 && event instanceof InitLog) return initLog(logs, event)
  const eldSequenceNo = event instanceof AddEldEvent ? event.payload.sequenceNo! - 1 : 0
  return dailyLogReducer(reserveNumbers(logs, 0, eldSequenceNo), event)
}

/** Lets the numbers go on after those of what was lost. */
function reserveNumbers(logs: DailyLogs, sequenceNo: number, eldSequenceNo: number): DailyLogs {
  const newest = logs.at(-1)
  const isKnown =
    DailyLog.getMaxSequenceNo(logs) >= sequenceNo && getMaxEldSequenceNo(logs) >= eldSequenceNo
  if (!newest || isKnown) return logs
  const log = newest.clone({
    sourceSequenceNo: Math.max(newest.sourceSequenceNo, sequenceNo),
    maxEldSequenceNo: Math.max(newest.maxEldSequenceNo, eldSequenceNo),
  })
  return [...logs.slice(0, -1), log]
}
