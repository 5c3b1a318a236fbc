import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import {
  DailyLogUpdater,
  loadDailyLog,
  moveEvents,
  readDailyLogs,
  type StoredLogs,
  setLogs,
} from 'app/actions/dailyLog'
import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { dailyLogsReducer } from 'app/reducers/dailyLogs'
import { type AppState, getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteAllChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogEventsSinceSequenceNo,
  deleteDailyLogsAndEventsModifiedSinceSequenceNo,
  deleteDailyLogsAtDates,
  getDailyLogEventsSinceSequenceNo,
  saveChangedDailyLogs,
  saveDailyLog,
  saveIncompleteDailyLog,
} from 'app/services/localStorage/dailyLogs'
import type { ReceivedLogs } from './readDailyLogPayloads'

type Awaited = AppState['awaitedLogs:0']

const logger = getLogger('app.sagas.user.sync.resources')

/** More than any driver has: the numbers of new events must come after those of unknown logs. */
const UNKNOWN_EVENTS_COUNT = 1_000_000

/**
 * After a log-in to which the back-end's logs did not come. Another phone may have gone on with them,
 * so nothing is sent before they are here.
 */
export function* awaitDailyLogs() {
  const { db, getState } = yield* getServices()
  const userId = getState().user!.id!
  const key = `awaitedLogs:${userId}` as const
  const noteNumbers: StorageOperation<void> = async tx => {
    if ((await tx.dispatch(getAppState(key))) !== null) return
    const { all, incompleteDates, maxEldSequenceNo, maxSequenceNo } = getState().dailyLogs
    await tx.dispatch(saveChangedDailyLogs(userId, all, incompleteDates))
    const numbers = { sequenceNo: maxSequenceNo, eldSequenceNo: maxEldSequenceNo }
    await tx.dispatch(setAppState(key, numbers))
  }
  yield* call(() => db.dispatch(noteNumbers))
  yield* putResolve(loadDailyLog())
}

/** The logs have come, and no other phone has changed them. */
export function* stopWaiting() {
  const { db, getState } = yield* getServices()
  const userId = getState().user!.id!
  yield* call(() => db.dispatch(setAppState(`awaitedLogs:${userId}`, null)))
  yield* putResolve(loadDailyLog())
}

/**
 * Puts the back-end's logs in the place of the phone's, and on top of them what was recorded while
 * they were awaited.
 */
export function* takeOverDailyLogs(
  { logs, parts, hasUnknown }: ReceivedLogs,
  hasUnsent: boolean,
  awaited: Awaited | null,
) {
  const { db, dispatch, getState } = yield* getServices()
  const userId = getState().user!.id!
  const known = [...logs, ...parts]
  const maxRemoteSequenceNo =
    DailyLog.getMaxSequenceNo(known) + (hasUnknown ? UNKNOWN_EVENTS_COUNT : 0)
  const dates = known.map(log => log.date)
  const replaceLogs: StorageOperation<StoredLogs> = async tx => {
    const { all, incompleteDates, maxSequenceNo } = getState().dailyLogs
    const lastSequenceNo = awaited?.sequenceNo ?? maxSequenceNo
    const newEvents = await tx.dispatch(getDailyLogEventsSinceSequenceNo(userId, lastSequenceNo))
    await tx.dispatch(deleteDailyLogEventsSinceSequenceNo(userId, lastSequenceNo))
    let kept = all.filter(log => !dates.includes(log.date))
    if (hasUnsent) {
      logger.warn(
        `detected stale daily logs, modified concurrently with remote daily logs causing a divergence in the daily log sequenceNo, maxRemoteSequenceNo=${maxRemoteSequenceNo} and maxLocalSequenceNo=${lastSequenceNo}`,
      )
      await tx.dispatch(deleteAllLogs(userId))
      kept = []
    } else if (!awaited) {
      // Else they are stored as they were at the log-in.
      kept = await tx.dispatch(saveChangedDailyLogs(userId, kept, incompleteDates))
    }
    const replaced = await tx.dispatch(deleteDailyLogsAtDates(userId, dates))
    const added = known.length - replaced
    logger.debug(`replacing ${replaced} daily logs and adding ${added} new daily logs`)
    for (const log of logs) await tx.dispatch(saveDailyLog(log))
    for (const part of parts) await tx.dispatch(saveIncompleteDailyLog(userId, part.date, part))
    if (hasUnknown) {
      // Any of the other days may be one that another phone has changed.
      const latest = LogDate.latest(MaxDaysToSync, getState().carrier!)
      const doubtful = latest.filter(date => !dates.includes(date))
      await tx.dispatch(deleteDailyLogsAtDates(userId, doubtful))
      for (const date of doubtful) {
        const part = kept.find(log => log.date === date)
        await tx.dispatch(saveIncompleteDailyLog(userId, date, part))
      }
    }
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, maxRemoteSequenceNo))
    await tx.dispatch(setAppState(`awaitedLogs:${userId}`, null))
    const stored = await tx.dispatch(readDailyLogs(userId))
    if (!awaited) return stored

    const state = getState()
    const dailyLogs = dailyLogsReducer(
      state.dailyLogs,
      setLogs(stored.logs, stored.incompleteDates),
    )
    const updater = new DailyLogUpdater(tx, { ...state, dailyLogs })
    moveEvents(updater, newEvents, all, awaited.eldSequenceNo)
    await updater.save()
    return { ...stored, logs: updater.dailyLogs }
  }
  // Before the next transaction, which starts from the logs in the store.
  const onSuccess = async (stored: StoredLogs) =>
    dispatch(setLogs(stored.logs, stored.incompleteDates))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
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
