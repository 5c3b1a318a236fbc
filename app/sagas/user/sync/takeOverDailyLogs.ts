import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import { readDailyLogs, type StoredLogs, setLogs } from 'app/actions/dailyLog'
import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { MaxDaysToSync, UnknownEventsCount } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteAllChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogsAndEventsModifiedSinceSequenceNo,
  deleteDailyLogsAtDates,
  getDailyLogEventsSinceSequenceNo,
  saveChangedDailyLogs,
  saveDailyLog,
  saveDailyLogEvent,
  saveLostDailyLog,
} from 'app/services/localStorage/dailyLogs'
import type { ReceivedLogs } from './readDailyLogPayloads'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * After a log-in to which the back-end's logs did not come. Another phone may have gone on with them,
 * so what is recorded until they come gets numbers that lie after all of its.
 */
export function* awaitDailyLogs() {
  const { db, dispatch, getState } = yield* getServices()
  const userId = getState().user!.id!
  const key = `awaitedLogs:${userId}` as const
  const reserveNumbers: StorageOperation<StoredLogs> = async tx => {
    const { all, lostDates, maxSequenceNo } = getState().dailyLogs
    if ((await tx.dispatch(getAppState(key))) === null) {
      await tx.dispatch(saveChangedDailyLogs(userId, all, lostDates))
      await tx.dispatch(setAppState(key, maxSequenceNo + UnknownEventsCount))
    }
    return tx.dispatch(readDailyLogs(userId))
  }
  const onSuccess = async (stored: StoredLogs) => dispatch(setLogs(stored.logs, stored.lostDates))
  yield* call(() => db.dispatch(reserveNumbers, { onSuccess }))
}

/**
 * Puts the back-end's logs in the place of the phone's. What was recorded while they were awaited,
 * after the event `awaitedSequenceNo`, goes on top of them.
 */
export function* takeOverDailyLogs(
  { logs, parts, hasUnknown }: ReceivedLogs,
  hasUnsent: boolean,
  awaitedSequenceNo: number | null,
) {
  const { db, dispatch, getState } = yield* getServices()
  const userId = getState().user!.id!
  const known = [...logs, ...parts]
  const maxRemoteSequenceNo = DailyLog.getMaxSequenceNo(known)
  const dates = known.map(log => log.date)
  const replaceLogs: StorageOperation<StoredLogs> = async tx => {
    const { all, lostDates, maxSequenceNo } = getState().dailyLogs
    let kept = all.filter(log => !dates.includes(log.date))
    if (hasUnsent) {
      logger.warn(
        `detected stale daily logs, modified concurrently with remote daily logs causing a divergence in the daily log sequenceNo, maxRemoteSequenceNo=${maxRemoteSequenceNo} and maxLocalSequenceNo=${maxSequenceNo}`,
      )
      await tx.dispatch(deleteLogsUntil(userId, awaitedSequenceNo ?? maxSequenceNo))
      kept = []
    } else if (awaitedSequenceNo === null) {
      // Else they are stored as they were before.
      kept = await tx.dispatch(saveChangedDailyLogs(userId, kept, lostDates))
    }
    const replaced = await tx.dispatch(deleteDailyLogsAtDates(userId, dates))
    const added = known.length - replaced
    logger.debug(`replacing ${replaced} daily logs and adding ${added} new daily logs`)
    for (const log of logs) await tx.dispatch(saveDailyLog(log))
    for (const part of parts) await tx.dispatch(saveLostDailyLog(userId, part.date, part))
    let uploadedSequenceNo = maxRemoteSequenceNo
    if (hasUnknown) {
      uploadedSequenceNo = awaitedSequenceNo ?? maxRemoteSequenceNo + UnknownEventsCount
      // Any of the other days may be one that another phone has changed.
      const latest = LogDate.latest(MaxDaysToSync, getState().carrier!)
      const doubtful = latest.filter(date => !dates.includes(date))
      await tx.dispatch(deleteDailyLogsAtDates(userId, doubtful))
      for (const date of doubtful) {
        const part = kept.find(log => log.date === date)
        await tx.dispatch(saveLostDailyLog(userId, date, part))
      }
    }
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, uploadedSequenceNo))
    await tx.dispatch(setAppState(`awaitedLogs:${userId}`, null))
    return tx.dispatch(readDailyLogs(userId))
  }
  // Before the next transaction, which starts from the logs in the store.
  const onSuccess = async (stored: StoredLogs) => dispatch(setLogs(stored.logs, stored.lostDates))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
}

/** Deletes the logs and their events up to the given one. */
const deleteLogsUntil =
  (userId: number, lastSequenceNo: number): StorageOperation<void> =>
  async tx => {
    const later = await tx.dispatch(getDailyLogEventsSinceSequenceNo(userId, lastSequenceNo))
    const { dailyLogsAffected, dailyLogEventsAffected } = await tx.dispatch(
      deleteDailyLogsAndEventsModifiedSinceSequenceNo(userId, 0),
    )
    for (const event of later) await tx.dispatch(saveDailyLogEvent(event.clone({ id: null })))
    logger.debug(
      `deleted ${dailyLogsAffected} daily logs and ${dailyLogEventsAffected - later.length} events as part of the overwrite`,
    )
    const requests = await tx.dispatch(deleteAllChangeRequests(userId))
    logger.debug(`deleted ${requests} change requests as part of the overwrite`)
  }
