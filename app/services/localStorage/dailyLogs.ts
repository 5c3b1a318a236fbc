import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { DailyLog } from 'app/models/DailyLog'
import { DailyLogEvent } from 'app/models/DailyLogEvents'
import { deleteModels, findModels } from './queries'
import { saveModel } from './records'

export function saveDailyLog(log: DailyLog) {
  assert(log.userId !== null, 'dailyLog.userId is required')
  return saveModel(log)
}

/** The newest logs, oldest first; all of them without a count. */
export function getLastDailyLogs(userId: number, count?: number): StorageOperation<DailyLog[]> {
  return async tx => {
    const logs = await tx.dispatch(
      findModels(DailyLog).filter('userId = @userId', [userId]).orderBy('date DESC').limit(count),
    )
    return logs.reverse()
  }
}

/** 0 for a driver without logs. */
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

/** All or none: each event builds on those before it. */
export function getDailyLogEventsSinceSequenceNo(userId: number, sequenceNo: number) {
  return findModels(DailyLogEvent)
    .filter('userId = @userId', [userId])
    .filter('sequenceNo > @sequenceNo', [sequenceNo])
    .orderBy('sequenceNo ASC')
    .complete()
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
