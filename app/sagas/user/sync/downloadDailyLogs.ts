import { maybeMigrateDailyLogs } from 'app/actions/dailyLog'
import { AWAITED_LOGS_ARRIVED } from 'app/actions/eld/types'
import { updateMinDailyLogSyncDate } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { isDriving } from 'app/models/log/specialUse'
import { DailyLog } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import {
  getDailyLogEventsSinceSequenceNo,
  getUnsentDailyLogEvents,
  noteHeldLogs,
} from 'app/services/localStorage/dailyLogs'
import { endsRun } from './attempt'
import { readDailyLogPayloads } from './readDailyLogPayloads'
import { awaitDailyLogs, doubtAgain, stopWaiting, takeOverDailyLogs } from './takeOverDailyLogs'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Learns up to which event the back-end has the driver's logs. This phone alone writes them while
 * it holds the driver, so that only a log-in takes over what the back-end has, or a later run when
 * the logs didn't come then.
 */
export function* downloadDailyLogs(isLogin: boolean) {
  const { db, getState } = yield* getServices()
  const { carrier, user } = getState()
  if (!carrier || !user) return
  const userId = user.id!
  const knownNo = isLogin
    ? yield* call(() => db.dispatch(getAppState(`knownLogs:${userId}`)))
    : null
  const sentNo = knownNo ?? (yield* call(() => db.dispatch(getAppState(`dailyLogsSync:${userId}`))))
  const lastUploadedSequenceNo = sentNo ?? 0
  const awaited = yield* call(() => db.dispatch(getAppState(`awaitedLogs:${userId}`)))
  const overwrite = isLogin || awaited !== null
  const isNewPhone = isLogin && !getState().dailyLogs.today
  const received = yield* call(receiveDailyLogs, overwrite, lastUploadedSequenceNo, isNewPhone)
  if (!received) return
  const { logs, parts, hasUnknown } = received
  const known = [...logs, ...parts]
  if (known.length === 0 && !hasUnknown) {
    logger.debug('no new daily logs')
    if (awaited) yield* call(stopWaiting)
    yield* putResolve(updateMinDailyLogSyncDate())
    return
  }

  const dates = known.map(log => log.date).sort()
  const maxRemoteSequenceNo = DailyLog.getMaxSequenceNo(known)
  logger.info(
    `found ${known.length} new daily logs with maxSequenceNo=${maxRemoteSequenceNo} dates=${dates}`,
  )
  const lastOwnSequenceNo = awaited?.sequenceNo ?? getState().dailyLogs.maxSequenceNo
  const hasUnsent = lastUploadedSequenceNo < lastOwnSequenceNo
  const compare = areOwnLogs(userId, known, knownNo, lastUploadedSequenceNo, lastOwnSequenceNo)
  const areOwn = yield* call(() => db.dispatch(compare))
  // Another phone may have written what can't be read.
  const isDoubtful = hasUnknown && !hasUnsent
  if (overwrite && (isNewPhone || !areOwn || isDoubtful)) {
    const { today } = getState().dailyLogs
    yield* call(takeOverDailyLogs, received, hasUnsent, sentNo, awaited)
    // A phone that died under way has left its drive open.
    if (awaited && !(today && isDriving(today))) yield* put({ type: AWAITED_LOGS_ARRIVED })
  } else {
    if (hasUnknown && knownNo !== null) yield* call(doubtAgain, dates)
    yield* call(noteUploaded, areOwn, known, lastUploadedSequenceNo)
    if (awaited) yield* call(stopWaiting)
  }
  yield* putResolve(updateMinDailyLogSyncDate(dates[0]))
  yield* putResolve(maybeMigrateDailyLogs())
  yield* put(needsSync([SyncResources.UPLOAD_DAILY_LOGS]))
}

/** Notes up to which event the back-end has the logs, which must be those of this phone. */
function* noteUploaded(areOwn: boolean, logs: readonly DailyLog[], lastUploadedSequenceNo: number) {
  const { db, getState } = yield* getServices()
  const { dailyLogs, user } = getState()
  const { maxSequenceNo } = dailyLogs
  const maxRemoteSequenceNo = DailyLog.getMaxSequenceNo(logs)
  const numbers = `maxRemoteSequenceNo=${maxRemoteSequenceNo}, lastUploadedSequenceNo=${lastUploadedSequenceNo} and maxLocalSequenceNo=${maxSequenceNo}`
  if (!areOwn) {
    logger.error(`another phone has written the driver's daily logs, ${numbers}`)
    throw new BackendError(BackendError.DriverLockError)
  }
  assert(
    maxRemoteSequenceNo <= maxSequenceNo,
    `after sync the server still has newer daily logs than we have locally, this should not be possible, ${numbers}`,
  )
  yield* call(() => db.dispatch(noteSent(user!.id!, dailyLogs.incompleteDates, logs)))
}

/** For an upload of which the answer got lost. */
const noteSent =
  (
    userId: number,
    incompleteDates: readonly string[],
    logs: readonly DailyLog[],
  ): StorageOperation<void> =>
  async tx => {
    const sentNo = DailyLog.getMaxSequenceNo(logs)
    const { events, lastUploadedSequenceNo } = await tx.dispatch(getUnsentDailyLogEvents(userId))
    // A log that was left out of an upload isn't among them.
    if (sentNo <= lastUploadedSequenceNo) return
    const sent = events.filter(({ sequenceNo }) => sequenceNo! <= sentNo)
    const held = (await tx.dispatch(getAppState(`heldLogs:${userId}`))) ?? {}
    const sentDates = logs
      .filter(log => log.sourceSequenceNo > lastUploadedSequenceNo)
      .map(log => log.date)
    const dates = [...Object.keys(held), ...incompleteDates]
    const heldDates = dates.filter(date => !sentDates.includes(date))
    await tx.dispatch(noteHeldLogs(userId, heldDates, sent, lastUploadedSequenceNo))
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, sentNo))
    await tx.dispatch(setAppState(`knownLogs:${userId}`, null))
  }

/** The driver gets in even if the back-end gives no logs. They are waited for. */
function* receiveDailyLogs(overwrite: boolean, minSequenceNo: number, isNewPhone: boolean) {
  try {
    return yield* call(readDailyLogPayloads, yield* call(fetchDailyLogs, overwrite, minSequenceNo))
  } catch (error) {
    rethrowInterrupt(error)
    if (!overwrite || (yield* call(endsRun, error))) throw error
    yield* call(awaitDailyLogs)
    if (!isNewPhone) throw error
    logger.error(`going on without the back-end's daily logs, error=${describeError(error)}`)
    return null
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
  const { incompleteDates, maxSequenceNo } = getState().dailyLogs
  const lacksLogs = incompleteDates.length > 0 || minSequenceNo < maxSequenceNo
  if (!overwrite || logs.length === 0 || minSequenceNo === 0 || !lacksLogs) return logs
  return (yield* call(fetchSince, 0)).logs
}

/** Whether this phone has sent them itself, and only missed the answer. */
function areOwnLogs(
  userId: number,
  logs: readonly DailyLog[],
  knownNo: number | null,
  lastUploadedSequenceNo: number,
  maxSequenceNo: number,
): StorageOperation<boolean> {
  return async tx => {
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, lastUploadedSequenceNo)
    const events = await tx.dispatch(newEvents)
    // The numbers that were left free for unknown events are those of another phone.
    const minSequenceNo = knownNo === null ? 0 : (events[0]?.sequenceNo ?? maxSequenceNo + 1)
    return logs
      .filter(log => log.sourceSequenceNo > lastUploadedSequenceNo)
      .every(log => {
        // A log keeps the time of the last event that changed it; another phone's would differ.
        const event = events.find(({ sequenceNo }) => sequenceNo === log.sourceSequenceNo)
        if (event && log.updatedAt) return recordEquals(event.createdAt, log.updatedAt)
        // This phone has given the number, but one of the two can't be read any more.
        return log.sourceSequenceNo >= minSequenceNo && log.sourceSequenceNo <= maxSequenceNo
      })
  }
}
