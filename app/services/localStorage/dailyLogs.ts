import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { DailyLog } from 'app/models/log/DailyLog'
import { DailyLogEvent } from 'app/models/log/DailyLogEvents'
import { getAppState } from './appState'
import { readPart } from './damagedRows'
import { deleteModels, findModels } from './queries'
import { saveModel } from './records'

export function saveDailyLog(log: DailyLog): StorageOperation<DailyLog> {
  const { id, userId, date } = log
  assert(userId !== null, 'dailyLog.userId is required')
  if (id !== null) return saveModel(log)
  return async tx => {
    // A log of the date that could not be read was begun again.
    await tx.dispatch(deleteDailyLogsAtDates(userId, [date]))
    return tx.dispatch(saveModel(log))
  }
}

/**
 * Keeps the place of a log that the back-end could not give whole. The part is shown, and replaces
 * nothing there, until the log comes. New events get higher numbers than the place has.
 */
export function saveIncompleteDailyLog(
  userId: number,
  date: string,
  part?: DailyLog | null,
  sourceSequenceNo = part?.sourceSequenceNo ?? 0,
): StorageOperation<unknown> {
  return async tx => {
    if (part) await tx.dispatch(saveModel(part.clone({ id: null, userId })))
    else {
      const sql = 'INSERT INTO dailyLog(userId, date) VALUES(@userId, @date)'
      await tx.executeSql(sql, [userId, date])
    }
    return tx.dispatch(markDailyLogsIncomplete(userId, [date], sourceSequenceNo))
  }
}

export function markDailyLogsIncomplete(
  userId: number,
  dates: readonly string[],
  sourceSequenceNo: number,
): StorageOperation<unknown> {
  const sql = `UPDATE dailyLog SET isIncomplete = 1, sourceSequenceNo = @no
    WHERE userId = @userId AND date IN (SELECT value FROM json_each(@dates))`
  return tx => tx.executeSql(sql, [sourceSequenceNo, userId, JSON.stringify(dates)])
}

/**
 * Stores a driver's logs where they are newer than the stored ones, and gives all of them with
 * their ids. Loading takes up only the events after the newest stored log, so all others must be
 * up to date with it. An incomplete log stays as it is.
 */
export function saveChangedDailyLogs(
  userId: number,
  logs: readonly DailyLog[],
  incompleteDates: readonly string[] = [],
): StorageOperation<DailyLog[]> {
  return async tx => {
    const storedSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const saved: DailyLog[] = []
    for (const log of logs) {
      const isNewer = log.sourceSequenceNo > storedSequenceNo && !incompleteDates.includes(log.date)
      saved.push(isNewer ? await tx.dispatch(saveDailyLog(log)) : log)
    }
    return saved
  }
}

/** The newest whole logs, oldest first; all of them without a count. */
export function getLastDailyLogs(userId: number, count?: number): StorageOperation<DailyLog[]> {
  return async tx => {
    const logs = await tx.dispatch(
      findModels(DailyLog)
        .filter('userId = @userId', [userId])
        .filter('isIncomplete IS NULL')
        .orderBy('date DESC')
        .limit(count),
    )
    return logs.reverse()
  }
}

/** The newest logs, oldest first, with what can be read of incomplete and damaged ones. */
export function getLastDailyLogParts(userId: number, count: number): StorageOperation<DailyLog[]> {
  return async tx => {
    const rows = await tx.dispatch(getLastDailyLogFields(userId, count, 'id'))
    const parts: DailyLog[] = []
    for (const { id } of rows) {
      const part = await tx.dispatch(readPart(DailyLog, id!))
      if (part) parts.unshift(part)
    }
    return parts
  }
}

/** Single fields of the newest logs, newest first. They can be read even if a log is damaged. */
export function getLastDailyLogFields<Name extends keyof DailyLog & string>(
  userId: number,
  count: number | undefined,
  ...names: Name[]
) {
  return findModels(DailyLog)
    .onlyFields(...names)
    .filter('userId = @userId', [userId])
    .orderBy('date DESC')
    .limit(count)
}

/** 0 for a driver without logs. */
export function getMaxDailyLogSourceSequenceNo(userId: number): StorageOperation<number> {
  return async tx => {
    const last = await tx.dispatch(
      findModels(DailyLog)
        .onlyFields('sourceSequenceNo')
        .filter('userId = @userId', [userId])
        // SQLite takes a damaged number for a text, which it sorts after all numbers.
        .filter("typeof(sourceSequenceNo) = 'integer'")
        .orderBy('sourceSequenceNo DESC')
        .first(),
    )
    return last?.sourceSequenceNo ?? 0
  }
}

/** A log whose date is lost, or lies far from its time, gets the one on which it begins. */
export function mendDailyLogDates(userId: number): StorageOperation<void> {
  return async tx => {
    const isFar = (column: string) => `abs(julianday(date) - julianday(${column})) > 3`
    const sql = `SELECT id FROM dailyLog WHERE userId = @userId
      AND (date(date) IS NULL OR ${isFar('startTime')} AND ${isFar('endTime')})`
    const { rows } = await tx.executeSql<{ id: number }>(sql, [userId])
    for (const { id } of rows) {
      const log = await tx.dispatch(readPart(DailyLog, id, { date: '1970-01-01' }))
      // Another log may have taken the place of this one.
      const setDate = 'UPDATE OR IGNORE dailyLog SET date = @date WHERE id = @id'
      if (log) await tx.executeSql(setDate, [log.carrier.getDateForTime(log.startTime), id])
    }
  }
}

export function deleteDailyLogsModifiedSinceSequenceNo(userId: number, sequenceNo: number) {
  assertSequenceNo(sequenceNo)
  return deleteModels(DailyLog)
    .filter('userId = @userId', [userId])
    .filter('sourceSequenceNo > @no', [sequenceNo])
}

/**
 * Takes the driver's logs back to a sequence number. The events go back further when no log is left
 * that ends with it.
 */
export function deleteDailyLogsAndEventsModifiedSinceSequenceNo(
  userId: number,
  sequenceNo: number,
) {
  const deleteLogs = deleteDailyLogsModifiedSinceSequenceNo(userId, sequenceNo)
  const cutBack: StorageOperation<CutBack> = async tx => {
    const dailyLogsAffected = await tx.dispatch(deleteLogs)
    const maxSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const dailyLogEventsAffected = await tx.dispatch(
      deleteDailyLogEventsSinceSequenceNo(userId, maxSequenceNo),
    )
    return { maxSequenceNo, dailyLogsAffected, dailyLogEventsAffected }
  }
  return cutBack
}

export function deleteDailyLogsAtDates(userId: number, dates: readonly string[]) {
  return deleteModels(DailyLog)
    .filter('userId = @userId', [userId])
    .filter('date IN (SELECT value FROM json_each(@dates))', [JSON.stringify(dates)])
}

export function saveDailyLogEvent<T extends DailyLogEvent>(event: T) {
  assert(event.userId !== null, 'dailyLogEvent.userId is required')
  assert(event.date !== null, 'dailyLogEvent.date is required')
  return saveModel(event)
}

export function getDailyLogEventsSinceSequenceNo(userId: number, sequenceNo: number) {
  return findModels(DailyLogEvent)
    .filter('userId = @userId', [userId])
    .filter('sequenceNo > @sequenceNo', [sequenceNo])
    .orderBy('sequenceNo ASC')
}

/** What has not gone up yet, as far as this phone knows. Each event goes with the log of its day. */
export const getUnsentDailyLogEvents = (userId: number) =>
  getDailyLogEventsSinceSequenceNo(userId, 0).filter('isSent IS NULL')

export function markDailyLogEventsSent(
  events: readonly DailyLogEvent[],
): StorageOperation<unknown> {
  const ids = JSON.stringify(events.map(({ id }) => id))
  const sql = 'UPDATE dailyLogEvent SET isSent = 1 WHERE id IN (SELECT value FROM json_each(@ids))'
  return tx => tx.executeSql(sql, [ids])
}

export function deleteDailyLogEvents(events: readonly DailyLogEvent[]) {
  const ids = JSON.stringify(events.map(({ id }) => id))
  return deleteModels(DailyLogEvent).filter('id IN (SELECT value FROM json_each(@ids))', [ids])
}

/** The last number that was given to one of the driver's events, here or on another phone. */
export function getLastSequenceNo(userId: number): StorageOperation<number> {
  const lastEvent = findModels(DailyLogEvent)
    .onlyFields('sequenceNo')
    .filter('userId = @userId', [userId])
    .orderBy('sequenceNo DESC')
    .first()
  return async tx => {
    const event = await tx.dispatch(lastEvent)
    const inLogs = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const uploaded = await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))
    return Math.max(inLogs, event?.sequenceNo ?? 0, uploaded ?? 0)
  }
}

export function deleteDailyLogEventsSinceSequenceNo(userId: number, sequenceNo: number) {
  assertSequenceNo(sequenceNo)
  return deleteModels(DailyLogEvent)
    .filter('userId = @userId', [userId])
    .filter('sequenceNo > @no', [sequenceNo])
}

interface CutBack {
  /** The last event that is left. */
  maxSequenceNo: number
  dailyLogsAffected: number
  dailyLogEventsAffected: number
}

function assertSequenceNo(sequenceNo: number) {
  assert(Number.isInteger(sequenceNo), 'sequenceNo must be an integer')
}
