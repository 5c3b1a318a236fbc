import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import { maybeMigrateDailyLogs, setLogs } from 'app/actions/dailyLog'
import { updateMinDailyLogSyncDate } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { sortLogs } from 'app/models/log/dailyLogUtils'
import { DailyLog } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteAllChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogsAndEventsModifiedSinceSequenceNo,
  deleteDailyLogsAtDates,
  getDailyLogEventsSinceSequenceNo,
  saveChangedDailyLogs,
  saveDailyLog,
} from 'app/services/localStorage/dailyLogs'
import { mapInSlices } from './mapInSlices'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Learns up to which event the back-end has the driver's logs. This phone alone writes them while
 * it holds the driver, so that only a log-in, with `overwrite`, takes over what the back-end has.
 */
export function* downloadDailyLogs(overwrite: boolean) {
  const { db, getState } = yield* getServices()
  const { carrier, user } = getState()
  if (!carrier || !user) return
  const userId = user.id!
  const key = `dailyLogsSync:${userId}` as const
  const lastUploadedSequenceNo = (yield* call(() => db.dispatch(getAppState(key)))) ?? 0
  const payloads = yield* call(fetchDailyLogs, overwrite, lastUploadedSequenceNo)
  if (payloads.length === 0) {
    logger.debug('no new daily logs')
    yield* putResolve(updateMinDailyLogSyncDate())
    return
  }

  const logs = yield* call(readPayloads, payloads, userId)
  const dates = logs.map(log => log.date)
  const maxRemoteSequenceNo = DailyLog.getMaxSequenceNo(logs)
  logger.info(
    `found ${logs.length} new daily logs with maxSequenceNo=${maxRemoteSequenceNo} dates=${dates}`,
  )
  const areOwn = yield* call(() =>
    db.dispatch(areOwnLogs(logs, lastUploadedSequenceNo, getState().dailyLogs.maxSequenceNo)),
  )
  if (overwrite && !areOwn) yield* call(takeOver, logs, lastUploadedSequenceNo)

  const { maxSequenceNo } = getState().dailyLogs
  const numbers = `maxRemoteSequenceNo=${maxRemoteSequenceNo}, lastUploadedSequenceNo=${lastUploadedSequenceNo} and maxLocalSequenceNo=${maxSequenceNo}`
  if (!overwrite && !areOwn) {
    logger.error(`another phone has written the driver's daily logs, ${numbers}`)
    throw new BackendError(BackendError.DriverLockError)
  }
  assert(
    maxRemoteSequenceNo <= maxSequenceNo,
    `after sync the server still has newer daily logs than we have locally, this should not be possible, ${numbers}`,
  )
  // A log that was left out of an upload isn't among them.
  const uploadedSequenceNo = Math.max(lastUploadedSequenceNo, maxRemoteSequenceNo)
  yield* call(() => db.dispatch(setAppState(key, uploadedSequenceNo)))
  yield* putResolve(updateMinDailyLogSyncDate(dates[0]))
  yield* putResolve(maybeMigrateDailyLogs())
  yield* put(needsSync([SyncResources.UPLOAD_DAILY_LOGS]))
}

/** The logs changed after the event with this number; all the latest when they replace ours. */
function* fetchDailyLogs(overwrite: boolean, minSequenceNo: number) {
  const { backend, getState } = yield* getServices()
  const fetchSince = (sequenceNo: number) =>
    backend.getDailyLogs(getAccessToken(getState()), MaxDaysToSync, sequenceNo)

  logger.debug(`syncing daily logs, minSequenceNo=${minSequenceNo}`)
  const { logs, isLockedToAppInstall } = yield* call(fetchSince, minSequenceNo)
  if (!isLockedToAppInstall) throw new BackendError(BackendError.DriverLockError)
  const isAhead = minSequenceNo < getState().dailyLogs.maxSequenceNo
  if (!overwrite || logs.length === 0 || minSequenceNo === 0 || !isAhead) return logs
  return (yield* call(fetchSince, 0)).logs
}

/** Oldest first. If one log can't be read none is taken, since a driver needs every day. */
function* readPayloads(payloads: readonly object[], userId: number) {
  try {
    const read = (payload: object) => DailyLog.fromBackend(payload).clone({ userId })
    return sortLogs(yield* mapInSlices(payloads, read))
  } catch (error) {
    rethrowInterrupt(error)
    logger.error(`the back-end sent an unreadable daily log, error=${describeError(error)}`)
    throw new BackendError(BackendError.InternalError)
  }
}

/** Puts the back-end's logs in the place of the phone's. */
function* takeOver(logs: readonly DailyLog[], lastUploadedSequenceNo: number) {
  const { db, dispatch, getState } = yield* getServices()
  const { lostDates, maxSequenceNo } = getState().dailyLogs
  const userId = logs[0].userId!
  const maxRemoteSequenceNo = DailyLog.getMaxSequenceNo(logs)
  const dates = logs.map(log => log.date)
  const replaceLogs: StorageOperation<readonly DailyLog[]> = async tx => {
    let kept = getState().dailyLogs.all.filter(log => !dates.includes(log.date))
    if (lastUploadedSequenceNo < maxSequenceNo) {
      logger.warn(
        `detected stale daily logs, modified concurrently with remote daily logs causing a divergence in the daily log sequenceNo, lastUploadedSequenceNo=${lastUploadedSequenceNo}, maxRemoteSequenceNo=${maxRemoteSequenceNo} and maxLocalSequenceNo=${maxSequenceNo}`,
      )
      await tx.dispatch(deleteAllLogs(userId))
      kept = []
    }
    kept = await tx.dispatch(saveChangedDailyLogs(userId, kept, lostDates))
    const replaced = await tx.dispatch(deleteDailyLogsAtDates(userId, dates))
    const added = logs.length - replaced
    logger.debug(`replacing ${replaced} daily logs and adding ${added} new daily logs`)
    const saved: DailyLog[] = []
    for (const log of logs) saved.push(await tx.dispatch(saveDailyLog(log)))
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, maxRemoteSequenceNo))
    return sortLogs([...kept, ...saved]).slice(-MaxDaysToSync)
  }
  // Before the next transaction, which starts from the logs in the store.
  const stillLost = lostDates.filter(date => !dates.includes(date))
  const onSuccess = async (all: readonly DailyLog[]) => dispatch(setLogs(all, stillLost))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
}

/** Whether this phone has sent them itself, and only missed the answer. */
function areOwnLogs(
  logs: readonly DailyLog[],
  lastUploadedSequenceNo: number,
  maxSequenceNo: number,
): StorageOperation<boolean> {
  return async tx => {
    const newEvents = getDailyLogEventsSinceSequenceNo(logs[0].userId!, lastUploadedSequenceNo)
    const events = await tx.dispatch(newEvents)
    return logs
      .filter(log => log.sourceSequenceNo > lastUploadedSequenceNo)
      .every(log => {
        // A log keeps the time of the last event that changed it; another phone's would differ.
        const event = events.find(({ sequenceNo }) => sequenceNo === log.sourceSequenceNo)
        if (event) return recordEquals(event.createdAt, log.updatedAt)
        // This phone has given the number, but the event can't be read any more.
        return log.sourceSequenceNo <= maxSequenceNo
      })
  }
}

const deleteAllLogs =
  (userId: number): StorageOperation<void> =>
  async tx => {
    const { dailyLogsAffected, dailyLogEventsAffected } = await tx.dispatch(
      deleteDailyLogsAndEventsModifiedSinceSequenceNo(userId, 0),
    )
    logger.debug(
      `deleted ${dailyLogsAffected} daily logs and ${dailyLogEventsAffected} events as part of the overwrite`,
    )
    const requests = await tx.dispatch(deleteAllChangeRequests(userId))
    logger.debug(`deleted ${requests} change requests as part of the overwrite`)
  }
