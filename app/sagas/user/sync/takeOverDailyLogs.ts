import { getRequestsAbout, moveRequests } from 'app/actions/changeRequests/moveRequests'
import { dropAnsweredProposals } from 'app/actions/changeRequests/proposals'
import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import {
  countDays,
  DailyLogUpdater,
  followMendedDays,
  loadDailyLog,
  moveEvents,
  readDailyLogs,
  type StoredLogs,
  setLogs,
} from 'app/actions/dailyLog'
import { findUnsentChanges, keepLostChanges } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import type { DailyLog, DailyLogEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { dailyLogsReducer } from 'app/reducers/dailyLogs'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteAllChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogEvents,
  deleteDailyLogsAndEventsModifiedSinceSequenceNo,
  deleteDailyLogsAtDates,
  getLastDailyLogParts,
  getLastSequenceNo,
  getUnsentDailyLogEvents,
  markDailyLogsIncomplete,
  saveChangedDailyLogs,
  saveDailyLog,
  saveIncompleteDailyLog,
} from 'app/services/localStorage/dailyLogs'
import type { State } from 'app/types'
import { getLastKnownNo, type ReceivedDay } from './receivedDays'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * The numbers of new events must come after those of a log that can't be read: no driver has so many.
 * They also come after those of another phone that could not read it either, as it gave them earlier.
 */
const findFreeNumber = (knownNo: number) =>
  Math.max(knownNo + 1_000_000, Math.floor((Date.now() - Date.UTC(2020, 0)) / 10_000))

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
    const { all, incompleteDates } = getState().dailyLogs
    const unsent = await tx.dispatch(getUnsentDailyLogEvents(userId))
    // Else the stored logs stay as the back-end knows them.
    if (unsent.length === 0) await tx.dispatch(saveChangedDailyLogs(userId, all, incompleteDates))
    const sequenceNo = await tx.dispatch(getLastSequenceNo(userId))
    await tx.dispatch(setAppState(key, { sequenceNo }))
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
 * The back-end has refused what was recorded on these days, as it has passed the numbers, and none of its
 * logs tells by how much.
 */
export function* doubtDailyLogs(dates: readonly string[]) {
  const { db, getState } = yield* getServices()
  const { all, incompleteDates, maxSequenceNo, userId } = getState().dailyLogs
  const doubt: StorageOperation<void> = async tx => {
    await tx.dispatch(saveChangedDailyLogs(userId!, all, incompleteDates))
    await tx.dispatch(markDailyLogsIncomplete(userId!, dates, findFreeNumber(maxSequenceNo)))
  }
  yield* call(() => db.dispatch(doubt))
  yield* putResolve(loadDailyLog())
}

/**
 * Puts the back-end's logs in the place of the phone's, and on top of them what it lacks: after a log-in
 * all that was recorded here, else what was recorded on these days.
 */
export function* takeOverDailyLogs(days: readonly ReceivedDay[], isLogin: boolean) {
  const { db, dispatch, getState } = yield* getServices()
  const userId = getState().user!.id!
  const replaceLogs: StorageOperation<StoredLogs> = async tx => {
    const state = getState()
    const { all } = state.dailyLogs
    const dates = days.map(({ date }) => date)
    const changes = await tx.dispatch(findUnsentChanges(userId, all))
    const count = await tx.dispatch(countDays(userId))
    const storedLogs = await tx.dispatch(getLastDailyLogParts(userId, count))
    const unsent = await tx.dispatch(getUnsentDailyLogEvents(userId))
    const taken = isLogin ? unsent : unsent.filter(({ date }) => dates.includes(date))
    const events = isLogin ? await tx.dispatch(withoutOldAnswers(userId, taken, state)) : taken
    const requests = await tx.dispatch(getRequestsAbout(userId, events))

    const sentNo = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    const remoteNo = getLastKnownNo(days)
    if (isLogin && taken.length > 0) {
      logger.warn(
        `detected stale daily logs, modified concurrently with remote daily logs causing a divergence in the daily log sequenceNo, lastUploadedSequenceNo=${sentNo}, maxRemoteSequenceNo=${remoteNo} and maxLocalSequenceNo=${state.dailyLogs.maxSequenceNo}`,
      )
      await tx.dispatch(deleteAllLogs(userId))
    } else {
      // The other stored logs must be as new as those to come, or they would miss the events before these.
      const kept = all.filter(log => !dates.includes(log.date))
      await tx.dispatch(saveChangedDailyLogs(userId, kept, state.dailyLogs.incompleteDates))
      await tx.dispatch(deleteDailyLogEvents(taken))
    }
    const replaced = await tx.dispatch(deleteDailyLogsAtDates(userId, dates))
    const added = dates.length - replaced
    logger.debug(`replacing ${replaced} daily logs and adding ${added} new daily logs`)
    const ownLogs = storedLogs.map(log => withoutEvents(log, taken))
    await tx.dispatch(saveDays(userId, days, ownLogs))
    if (isLogin) {
      await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, Math.max(sentNo, remoteNo)))
      await tx.dispatch(setAppState(`awaitedLogs:${userId}`, null))
    }
    const stored = await tx.dispatch(readDailyLogs(userId))
    const dailyLogs = dailyLogsReducer(
      state.dailyLogs,
      setLogs(stored.logs, stored.incompleteDates, stored.lastSequenceNo),
    )
    const updater = new DailyLogUpdater(tx, { ...state, dailyLogs })
    // The back-end may have refused the numbers given here.
    if (!isLogin)
      updater.maxSequenceNo = Math.max(updater.maxSequenceNo, state.dailyLogs.maxSequenceNo)
    const moveNo = moveEvents(updater, events, storedLogs, all)
    if (!isLogin) followMendedDays(updater, dates)
    await updater.save()
    await tx.dispatch(moveRequests(requests, moveNo))
    const present = { ...stored, logs: updater.dailyLogs }
    await tx.dispatch(keepLostChanges(userId, changes, present.logs))
    await tx.dispatch(dropAnsweredProposals(userId, present))
    return present
  }
  // Before the next transaction, which starts from the logs in the store.
  const onSuccess = async ({ logs, incompleteDates, lastSequenceNo }: StoredLogs) =>
    dispatch(setLogs(logs, incompleteDates, lastSequenceNo))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
}

/** The office asks again about those of its change requests that were answered before the log-in. */
const withoutOldAnswers =
  (
    userId: number,
    events: readonly DailyLogEvent[],
    { dailyLogs }: State,
  ): StorageOperation<readonly DailyLogEvent[]> =>
  async tx => {
    const awaited = await tx.dispatch(getAppState(`awaitedLogs:${userId}`))
    const lastNo = awaited?.sequenceNo ?? dailyLogs.maxSequenceNo
    return events.filter(event => !event.changeRequestId || event.sequenceNo! > lastNo)
  }

const saveDays =
  (
    userId: number,
    days: readonly ReceivedDay[],
    ownLogs: readonly DailyLog[],
  ): StorageOperation<void> =>
  async tx => {
    const freeNo = findFreeNumber(getLastKnownNo(days))
    for (const { date, log, isWhole } of days) {
      const own = ownLogs.find(other => other.date === date)
      if (!isWhole) {
        const part = log ?? own?.clone({ maxEldSequenceNo: 0 })
        const no = log?.sourceSequenceNo || freeNo
        await tx.dispatch(saveIncompleteDailyLog(userId, date, part, no))
      } else if (log) await tx.dispatch(saveDailyLog(log.clone({ id: null, userId })))
      // Damage has left more of it than its events.
      else if (own && own.eldEvents.length > 0)
        await tx.dispatch(saveDailyLog(own.clone({ id: null })))
    }
  }

/** The log as it was before them, as far as ELD events go. */
function withoutEvents(log: DailyLog, events: readonly DailyLogEvent[]) {
  const numbers = getAddedNumbers(events)
  return log.clone({
    eldEvents: log.eldEvents.filter(event => !numbers.includes(event.sequenceNo)),
  })
}

const deleteAllLogs =
  (userId: number): StorageOperation<void> =>
  async tx => {
    // The place of an incomplete log has the number 0.
    const { dailyLogsAffected, dailyLogEventsAffected } = await tx.dispatch(
      deleteDailyLogsAndEventsModifiedSinceSequenceNo(userId, -1),
    )
    logger.debug(
      `deleted ${dailyLogsAffected} daily logs and ${dailyLogEventsAffected} events as part of the overwrite`,
    )
    const requests = await tx.dispatch(deleteAllChangeRequests(userId))
    logger.debug(`deleted ${requests} change requests as part of the overwrite`)
  }
