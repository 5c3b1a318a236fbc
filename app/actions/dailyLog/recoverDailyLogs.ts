import type { StorageOperation } from 'app/core/database'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { followLog } from 'app/models/log/dailyLogReducer/carryForward'
import { DailyLog, type DailyLogEvent, DailyLogEvents } from 'app/models/ModelRegistry'
import { getAppState } from 'app/services/localStorage/appState'
import {
  deleteDailyLogsAtDates,
  getLastDailyLogFields,
  getLastDailyLogs,
  getMaxDailyLogSourceSequenceNo,
  saveChangedDailyLogs,
  saveDailyLog,
} from 'app/services/localStorage/dailyLogs'
import { readPart } from 'app/services/localStorage/damagedRows'
import type { AsyncAction } from 'app/types'
import { renewHistories } from './days'
import { isSameEvent } from './moveEvents'
import { readDailyLogs, type StoredLogs } from './readDailyLogs'
import { completeLog, getEventsOfDate, getPresentHeader, insertLog } from './restoreLogs'
import { setLogs } from './storeActions'
import { updateDailyLogs } from './updateDailyLogs'

const { AddEldEvent } = DailyLogEvents

/** What the back-end has of incomplete logs, by their dates; null where it has none. */
export type Copies = ReadonlyMap<string, DailyLog | null>

interface Recovered extends StoredLogs {
  /** Of logs that the back-end lacks as they now are, although it has their events. */
  unsentDates: readonly string[]
}

/**
 * Makes incomplete logs whole: each becomes the back-end's copy with what was recorded here since,
 * or, where there is none, what is left of the phone's.
 */
export const recoverDailyLogs =
  (copies: Copies): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const userId = getState().user!.id!
    const replaceLogs: StorageOperation<Recovered> = async tx => {
      const { all, incompleteDates } = getState().dailyLogs
      // A copy may be newer than the other stored logs, which would then miss the events before it.
      await tx.dispatch(saveChangedDailyLogs(userId, all, incompleteDates))
      return tx.dispatch(replaceIncompleteLogs(userId, copies))
    }
    const { unsentDates } = await db.dispatch(replaceLogs, {
      // Before the next transaction, which starts from the logs in the store.
      onSuccess: async ({ logs, incompleteDates }) => dispatch(setLogs(logs, incompleteDates)),
    })
    // With a new event they go up, and so do all later ones.
    const [date] = unsentDates
    if (date) await dispatch(updateDailyLogs(updater => renewHistories(updater, date)))
  }

function replaceIncompleteLogs(userId: number, copies: Copies): StorageOperation<Recovered> {
  return async tx => {
    const uploaded = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    const storedSequenceNo = Math.max(
      await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId)),
      ...Array.from(copies.values(), copy => copy?.sourceSequenceNo ?? 0),
    )
    const rows = await tx.dispatch(getLastDailyLogFields(userId, MaxDaysToSync, 'id', 'date'))
    const header = await tx.dispatch(getPresentHeader(userId))
    let logs: DailyLogs = await tx.dispatch(getLastDailyLogs(userId, MaxDaysToSync))
    for (const [date, copy] of copies) {
      const row = rows.find(row => row.date === date)
      const base = copy ?? (row ? await tx.dispatch(readPart(DailyLog, row.id!)) : null)
      const recorded = await tx.dispatch(getEventsOfDate(userId, date))
      const events = recorded.filter(event => !(copy && isEventIn(copy, event)))
      const log = completeLog(logs, date, base, events, storedSequenceNo, header)
      await tx.dispatch(deleteDailyLogsAtDates(userId, [date]))
      if (log)
        logs = insertLog(logs, await tx.dispatch(saveDailyLog(log.clone({ id: null, userId }))))
    }
    const dates = rows.map(({ date }) => date)
    const carried = carryForward(logs, copies, dates).filter(log => !logs.includes(log))
    for (const log of carried) await tx.dispatch(saveDailyLog(log))
    // With the events that came after the stored logs.
    const recovered = await tx.dispatch(readDailyLogs(userId))
    const unsentDates = recovered.logs
      .filter(({ date, sourceSequenceNo }) => {
        if (carried.some(log => log.date === date)) return true
        const isSent = sourceSequenceNo === copies.get(date)?.sourceSequenceNo
        return copies.has(date) && !isSent && sourceSequenceNo <= uploaded
      })
      .map(log => log.date)
    return { ...recovered, unsentDates }
  }
}

/** It may have gone up under another number, before it was laid on other logs. */
const isEventIn = (copy: DailyLog, event: DailyLogEvent) =>
  event instanceof AddEldEvent && copy.eldEvents.some(other => isSameEvent(event.payload, other))

/**
 * Lets the days begin as those before them end. While a log was incomplete, the later ones were written
 * without it, and it missed what was changed on the day before.
 */
function carryForward(logs: DailyLogs, copies: Copies, dates: readonly string[]): DailyLogs {
  const [firstDate] = [...copies.keys()].sort()
  const result = [...logs]
  for (const [index, log] of logs.entries()) {
    const previous = result[index - 1]
    if (!previous || log.date < firstDate) continue
    // What is still incomplete has changed the next log there.
    const isFollowing = !dates.some(date => previous.date < date && date < log.date)
    if (isFollowing) result[index] = followLog(log, previous)
  }
  return result
}
