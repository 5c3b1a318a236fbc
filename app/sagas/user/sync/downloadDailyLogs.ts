import { maybeMigrateDailyLogs } from 'app/actions/dailyLog'
import { AWAITED_LOGS_ARRIVED } from 'app/actions/eld/types'
import { updateMinDailyLogSyncDate } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { isDrivingNow } from 'app/models/log/specialUse'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import {
  getUnsentDailyLogEvents,
  markDailyLogEventsSent,
  saveChangedDailyLogs,
} from 'app/services/localStorage/dailyLogs'
import type { State } from 'app/types'
import { endsRun } from './attempt'
import { judgeDownload } from './judgeDownload'
import { getLastKnownNo, readDays } from './receivedDays'
import { awaitDailyLogs, stopWaiting, takeOverDailyLogs } from './takeOverDailyLogs'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Learns up to which event the back-end has the driver's logs. This phone alone writes them while
 * it holds the driver, so that only a log-in takes over what the back-end has, or a later run when
 * the logs didn't come then.
 */
export function* downloadDailyLogs(overwrite: boolean) {
  const { db, getState } = yield* getServices()
  const { carrier, user } = getState()
  if (!carrier || !user) return
  const userId = user.id!
  const sentNo = yield* call(() => db.dispatch(getAppState(`dailyLogsSync:${userId}`)))
  const awaited = yield* call(() => db.dispatch(getAppState(`awaitedLogs:${userId}`)))
  const isLogin = overwrite || awaited !== null
  const isNewPhone = overwrite && !getState().dailyLogs.today
  const days = yield* call(receiveDailyLogs, isLogin, sentNo ?? 0, isNewPhone)
  if (!days) return
  if (days.length === 0) {
    logger.debug('no new daily logs')
    if (awaited) yield* call(stopWaiting)
    yield* putResolve(updateMinDailyLogSyncDate())
    return
  }

  const dates = days.map(({ date }) => date)
  const remoteNo = getLastKnownNo(days)
  logger.info(`found ${days.length} new daily logs with maxSequenceNo=${remoteNo} dates=${dates}`)
  const { all, incompleteDates, maxSequenceNo: lastNo, today } = getState().dailyLogs
  const unsent = yield* call(() => db.dispatch(getUnsentDailyLogEvents(userId)))
  const meaning = judgeDownload({
    days,
    incompleteDates,
    sentNo,
    unsent,
    lastNo,
    isLogin,
  })
  if (meaning === 'elsewhere') {
    logger.error(
      `another phone has written the driver's daily logs, maxRemoteSequenceNo=${remoteNo}, lastUploadedSequenceNo=${sentNo} and maxLocalSequenceNo=${lastNo}`,
    )
    throw new BackendError(BackendError.DriverLockError)
  }
  if (meaning === 'lay on top') {
    yield* call(takeOverDailyLogs, days, true)
    // A phone that died under way has left its drive open.
    if (awaited && !(today && isDrivingNow(today))) yield* put({ type: AWAITED_LOGS_ARRIVED })
  } else {
    // Of more logs that have gone up together, only the latest come.
    const older = days.length < MaxDaysToSync ? [] : all.filter(({ date }) => date < dates[0])
    const olderDates = older.map(({ date }) => date).filter(date => !incompleteDates.includes(date))
    const sentDates = days
      .filter(({ log }) => log && log.sourceSequenceNo > (sentNo ?? 0))
      .map(({ date }) => date)
      .filter(date => isLogin || !incompleteDates.includes(date))
    yield* call(() =>
      db.dispatch(noteSent(userId, remoteNo, [...olderDates, ...sentDates], getState)),
    )
    yield* call(stopWaiting)
  }
  yield* putResolve(updateMinDailyLogSyncDate(dates[0]))
  yield* putResolve(maybeMigrateDailyLogs())
  yield* put(needsSync([SyncResources.UPLOAD_DAILY_LOGS]))
}

/**
 * After an upload whose answer got lost: up to this number the back-end has the events, but for those of
 * days whose logs were left out. As after any upload the phone's logs are stored, or a day without one would
 * count as damaged.
 */
const noteSent =
  (
    userId: number,
    remoteNo: number,
    sentDates: readonly string[],
    getState: () => State,
  ): StorageOperation<void> =>
  async tx => {
    const sentNo = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    if (remoteNo <= sentNo) return
    const passed = getUnsentDailyLogEvents(userId).filter('sequenceNo <= @no', [remoteNo])
    const events = await tx.dispatch(passed)
    const sent = events.filter(({ date }) => sentDates.includes(date))
    await tx.dispatch(markDailyLogEventsSent(sent))
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, remoteNo))
    const { all, incompleteDates } = getState().dailyLogs
    await tx.dispatch(saveChangedDailyLogs(userId, all, incompleteDates))
  }

/** The driver gets in even if the back-end gives no logs. They are waited for. */
function* receiveDailyLogs(isLogin: boolean, minSequenceNo: number, isNewPhone: boolean) {
  try {
    return yield* call(readDays, yield* call(fetchDailyLogs, isLogin, minSequenceNo))
  } catch (error) {
    rethrowInterrupt(error)
    if (!isLogin || (yield* call(endsRun, error))) throw error
    yield* call(awaitDailyLogs)
    if (!isNewPhone) throw error
    logger.error(`going on without the back-end's daily logs, error=${describeError(error)}`)
    return null
  }
}

/** The logs changed after the event with this number; all the latest when they replace ours. */
function* fetchDailyLogs(isLogin: boolean, minSequenceNo: number) {
  const { backend, getState } = yield* getServices()
  const fetchSince = (sequenceNo: number) =>
    backend.getDailyLogs(getAccessToken(getState()), MaxDaysToSync, sequenceNo)

  logger.debug(`syncing daily logs, minSequenceNo=${minSequenceNo}`)
  const { logs, isLockedToAppInstall } = yield* call(fetchSince, minSequenceNo)
  if (!isLockedToAppInstall) throw new BackendError(BackendError.DriverLockError)
  const { incompleteDates, maxSequenceNo } = getState().dailyLogs
  const lacksLogs = incompleteDates.length > 0 || minSequenceNo < maxSequenceNo
  if (!isLogin || logs.length === 0 || minSequenceNo === 0 || !lacksLogs) return logs
  return (yield* call(fetchSince, 0)).logs
}
