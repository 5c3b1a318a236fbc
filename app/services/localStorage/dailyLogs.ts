import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { DailyLog } from 'app/models/log/DailyLog'
import { DailyLogEvent } from 'app/models/log/DailyLogEvents'
import { User } from 'app/models/profile/User'
import { getAppState, setAppState } from './appState'
import { deleteModels, findModels } from './queries'
import { saveModel } from './records'

export function saveDailyLog(log: DailyLog): StorageOperation<DailyLog> {
  const { id, userId, date } = log
  assert(userId !== null, 'dailyLog.userId is required')
  if (id !== null) return saveModel(log)
  return async tx => {
    // The log of an older day may be stored, although it isn't loaded.
    await tx.dispatch(deleteDailyLogsAtDates(userId, [date]))
    return tx.dispatch(saveModel(log))
  }
}

/**
 * Stores the logs that are newer than the stored ones, and returns all of them with their IDs. Pass
 * all of the driver's logs: the next start only replays events after the newest stored log.
 */
export function saveChangedDailyLogs(
  userId: number,
  logs: readonly DailyLog[],
): StorageOperation<DailyLog[]> {
  return async tx => {
    const storedSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const saved: DailyLog[] = []
    for (const log of logs) {
      const isNewer = log.sourceSequenceNo > storedSequenceNo
      saved.push(isNewer ? await tx.dispatch(saveDailyLog(log)) : log)
    }
    return saved
  }
}

/** Returns the newest logs, oldest first. Without a count, returns all of them. */
export function getLastDailyLogs(userId: number, count?: number): StorageOperation<DailyLog[]> {
  return async tx => (await tx.dispatch(findLastDailyLogs(userId, count))).reverse()
}

/** Returns the newest logs, newest first. */
export const findLastDailyLogs = (userId: number, count?: number) =>
  findModels(DailyLog).filter('userId = @userId', [userId]).orderBy('date DESC').limit(count)

/** Returns 0 for a driver without logs. */
export function getMaxDailyLogSourceSequenceNo(userId: number): StorageOperation<number> {
  return async tx => {
    const last = await tx.dispatch(
      findModels(DailyLog)
        .onlyFields('sourceSequenceNo')
        .filter('userId = @userId', [userId])
        .orderBy('sourceSequenceNo DESC')
        .first(),
    )
    return last?.sourceSequenceNo ?? 0
  }
}

export function deleteDailyLogsModifiedSinceSequenceNo(userId: number, sequenceNo: number) {
  assertSequenceNo(sequenceNo)
  return deleteModels(DailyLog)
    .filter('userId = @userId', [userId])
    .filter('sourceSequenceNo > @no', [sequenceNo])
}

/**
 * Deletes a driver's logs that changed after a sequence number, and all events after the newest
 * remaining log. If no log ends with that number, this includes earlier events.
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

/**
 * Returns the events that haven't been uploaded, as far as this phone knows. Each event is uploaded
 * with the log of its day.
 */
export const getUnsentDailyLogEvents = (userId: number) =>
  getDailyLogEventsSinceSequenceNo(userId, 0).filter('isSent IS NULL')

export function markDailyLogEventsSent(
  events: readonly DailyLogEvent[],
): StorageOperation<unknown> {
  const ids = JSON.stringify(events.map(({ id }) => id))
  const sql = 'UPDATE dailyLogEvent SET isSent = 1 WHERE id IN (SELECT value FROM json_each(@ids))'
  return tx => tx.executeSql(sql, [ids])
}

/** Returns the last number that was given to an event of the driver, on this or another phone. */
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

/** Makes the phone wait for all of the backend's logs before it uploads any of its own. */
export function awaitAllLogs(userId: number): StorageOperation<void> {
  return async tx => {
    const key = `awaitedLogs:${userId}` as const
    const awaited = await tx.dispatch(getAppState(key))
    const sequenceNo = awaited?.sequenceNo ?? (await tx.dispatch(getLastSequenceNo(userId)))
    await tx.dispatch(setAppState(key, { sequenceNo }))
  }
}

/** Makes the phone wait for the logs of all drivers, because a salvaged database may lack some. */
export const awaitLogsOfAllDrivers: StorageOperation<void> = async tx => {
  const drivers = await tx.dispatch(findModels(User).onlyFields('id'))
  for (const { id } of drivers) await tx.dispatch(awaitAllLogs(id!))
}

export function deleteDailyLogEventsSinceSequenceNo(userId: number, sequenceNo: number) {
  assertSequenceNo(sequenceNo)
  return deleteModels(DailyLogEvent)
    .filter('userId = @userId', [userId])
    .filter('sequenceNo > @no', [sequenceNo])
}

interface CutBack {
  /** The last event that remains. */
  maxSequenceNo: number
  dailyLogsAffected: number
  dailyLogEventsAffected: number
}

function assertSequenceNo(sequenceNo: number) {
  assert(Number.isInteger(sequenceNo), 'sequenceNo must be an integer')
}
