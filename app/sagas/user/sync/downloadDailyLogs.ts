import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import {
  maybeMigrateDailyLogs,
  readDailyLogs,
  type StoredLogs,
  setLogs,
} from 'app/actions/dailyLog'
import { updateMinDailyLogSyncDate } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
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
  saveLostDailyLog,
} from 'app/services/localStorage/dailyLogs'
import { endsRun } from './attempt'
import { type ReceivedLogs, readDailyLogPayloads } from './readDailyLogPayloads'

const logger = getLogger('app.sagas.user.sync.resources')

/** More than any driver has: the numbers of new events must come after those of unknown logs. */
const UNKNOWN_EVENTS_COUNT = 1_000_000

/**
 * Learns up to which event the back-end has the driver's logs. This phone alone writes them while
 * it holds the driver, so that only a log-in, with `overwrite`, takes over what the back-end has.
 */
export function* downloadDailyLogs(overwrite: boolean) {
  const { db, getState } = yield* getServices()
  const { carrier, user } = getState()
  if (!carrier || !user) return
  const key = `dailyLogsSync:${user.id!}` as const
  const lastUploadedSequenceNo = (yield* call(() => db.dispatch(getAppState(key)))) ?? 0
  const isNewPhone = overwrite && !getState().dailyLogs.today
  const received = yield* call(receiveDailyLogs, overwrite, lastUploadedSequenceNo, isNewPhone)
  const { logs, parts, hasUnknown } = received
  const known = [...logs, ...parts]
  if (known.length === 0 && !hasUnknown) {
    logger.debug('no new daily logs')
    yield* putResolve(updateMinDailyLogSyncDate())
    return
  }

  const dates = known.map(log => log.date).sort()
  const maxRemoteSequenceNo = DailyLog.getMaxSequenceNo(known)
  logger.info(
    `found ${known.length} new daily logs with maxSequenceNo=${maxRemoteSequenceNo} dates=${dates}`,
  )
  const { maxSequenceNo } = getState().dailyLogs
  const areOwn = yield* call(() =>
    db.dispatch(areOwnLogs(user.id!, known, lastUploadedSequenceNo, maxSequenceNo)),
  )
  if (overwrite && (isNewPhone || !areOwn)) yield* call(takeOver, received, lastUploadedSequenceNo)
  else {
    const numbers = `maxRemoteSequenceNo=${maxRemoteSequenceNo}, lastUploadedSequenceNo=${lastUploadedSequenceNo} and maxLocalSequenceNo=${maxSequenceNo}`
    if (!areOwn) {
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
  }
  yield* putResolve(updateMinDailyLogSyncDate(dates[0]))
  yield* putResolve(maybeMigrateDailyLogs())
  yield* put(needsSync([SyncResources.UPLOAD_DAILY_LOGS]))
}

/** On a new phone the driver gets in even if the back-end gives no logs. They are waited for. */
function* receiveDailyLogs(overwrite: boolean, minSequenceNo: number, isNewPhone: boolean) {
  try {
    return yield* call(readDailyLogPayloads, yield* call(fetchDailyLogs, overwrite, minSequenceNo))
  } catch (error) {
    rethrowInterrupt(error)
    if (!isNewPhone || (yield* call(endsRun, error))) throw error
    logger.error(`going on without the back-end's daily logs, error=${describeError(error)}`)
    return { logs: [], parts: [], hasUnknown: true }
  }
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

/** Puts the back-end's logs in the place of the phone's. */
function* takeOver({ logs, parts, hasUnknown }: ReceivedLogs, lastUploadedSequenceNo: number) {
  const { db, dispatch, getState } = yield* getServices()
  const { lostDates, maxSequenceNo } = getState().dailyLogs
  const userId = getState().user!.id!
  const known = [...logs, ...parts]
  const maxRemoteSequenceNo =
    DailyLog.getMaxSequenceNo(known) + (hasUnknown ? UNKNOWN_EVENTS_COUNT : 0)
  const dates = known.map(log => log.date)
  const replaceLogs: StorageOperation<StoredLogs> = async tx => {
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
    const added = known.length - replaced
    logger.debug(`replacing ${replaced} daily logs and adding ${added} new daily logs`)
    for (const log of logs) await tx.dispatch(saveDailyLog(log))
    for (const part of parts) await tx.dispatch(saveLostDailyLog(userId, part.date, part))
    if (hasUnknown) {
      const present = [...dates, ...kept.map(log => log.date)]
      const latest = LogDate.latest(MaxDaysToSync, getState().carrier!)
      const missing = latest.filter(date => !present.includes(date))
      for (const date of missing) await tx.dispatch(saveLostDailyLog(userId, date))
    }
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, maxRemoteSequenceNo))
    return tx.dispatch(readDailyLogs(userId))
  }
  // Before the next transaction, which starts from the logs in the store.
  const onSuccess = async (stored: StoredLogs) => dispatch(setLogs(stored.logs, stored.lostDates))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
}

/** Whether this phone has sent them itself, and only missed the answer. */
function areOwnLogs(
  userId: number,
  logs: readonly DailyLog[],
  lastUploadedSequenceNo: number,
  maxSequenceNo: number,
): StorageOperation<boolean> {
  return async tx => {
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, lastUploadedSequenceNo)
    const events = await tx.dispatch(newEvents)
    return logs
      .filter(log => log.sourceSequenceNo > lastUploadedSequenceNo)
      .every(log => {
        // A log keeps the time of the last event that changed it; another phone's would differ.
        const event = events.find(({ sequenceNo }) => sequenceNo === log.sourceSequenceNo)
        if (event && log.updatedAt) return recordEquals(event.createdAt, log.updatedAt)
        // This phone has given the number, but one of the two can't be read any more.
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
