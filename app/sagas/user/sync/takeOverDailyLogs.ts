/*
 * Swaps the phone's stored logs for those received from the backend, without losing what the
 * driver has entered but not yet uploaded. One transaction reads everything that is still needed,
 * deletes events and logs, saves the received logs, and then replays the unsent events through a
 * `DailyLogUpdater`. The store changes only after that transaction has succeeded, because the
 * reducer result inside it is just a working copy. Days without a readable log keep the phone's
 * own version and are remembered as awaited, so that a later run can tell which of them have
 * arrived.
 */
import { moveRequests } from 'app/actions/changeRequests/moveRequests'
import { dropAnsweredProposals } from 'app/actions/changeRequests/proposals'
import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import {
  DailyLogUpdater,
  followArrivedDays,
  moveEvents,
  readDailyLogs,
  reserveEldNumbers,
  type StoredLogs,
  setLogs,
} from 'app/actions/dailyLog'
import { findUnsentChanges, keepLostChanges } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import type { DailyLog, DailyLogEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { dailyLogsReducer } from 'app/reducers/dailyLogs'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogEventsSinceSequenceNo,
  deleteDailyLogsAtDates,
  getLastDailyLogs,
  getUnsentDailyLogEvents,
  saveDailyLog,
} from 'app/services/localStorage/dailyLogs'
import { getLastKnownNo, type ReceivedDay } from './receivedDays'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Replaces the phone's logs with the backend's, and replays the events that weren't uploaded on top
 * of them. New numbers start after `minSequenceNo`. The phone waits for days whose log can't be
 * read.
 */
export function* takeOverDailyLogs(days: readonly ReceivedDay[], minSequenceNo = 0) {
  const { db, dispatch, getState } = yield* getServices()
  const replaceLogs: StorageOperation<StoredLogs> = async tx => {
    const state = getState()
    const { carrier, user } = state
    const { all: formerLogs, maxSequenceNo } = state.dailyLogs
    const userId = user!.id!
    // These reads must come before the deletions below, which remove the unsent events and the
    // stored logs that the replay needs.
    const changes = await tx.dispatch(findUnsentChanges(userId, formerLogs))
    const unsent = await tx.dispatch(getUnsentDailyLogEvents(userId))
    const storedLogs = await tx.dispatch(getLastDailyLogs(userId, MaxDaysToSync))
    const sentNo = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    const awaited = await tx.dispatch(getAppState(`awaitedLogs:${userId}`))
    const remoteNo = getLastKnownNo(days)
    if (unsent.length > 0) {
      logger.warn(
        `detected stale daily logs, modified concurrently with remote daily logs causing a divergence in the daily log sequenceNo, lastUploadedSequenceNo=${sentNo}, maxRemoteSequenceNo=${remoteNo} and maxLocalSequenceNo=${maxSequenceNo}`,
      )
    }

    await tx.dispatch(deleteDailyLogEventsSinceSequenceNo(userId, 0))
    // Days with unsent events are cleared even if the backend sent nothing for them. Only the logs
    // of received days are saved again below.
    const dates = [...days, ...unsent].map(({ date }) => date)
    const replaced = await tx.dispatch(deleteDailyLogsAtDates(userId, dates))
    logger.debug(
      `replacing ${replaced} daily logs and adding ${days.length - replaced} new daily logs`,
    )
    const awaitedDates = days.filter(({ isComplete }) => !isComplete).map(({ date }) => date)
    // The replay adds the ELD events of unsent events again, so they would be in the phone's own
    // logs twice if they stayed.
    const ownLogs = storedLogs.map(log => withoutEvents(log, unsent))
    // A received log wins over the phone's own. A day that has neither adds nothing: of three
    // days, one readable, one only on the phone and one unknown, two logs remain.
    const logs = days.flatMap(
      ({ date, log }) => log ?? ownLogs.find(own => own.date === date) ?? [],
    )
    // An unreadable log may already use the next ELD numbers. These are never higher than the
    // numbers of the log events.
    const reservedNo = awaitedDates.length > 0 ? Math.max(remoteNo, minSequenceNo) : 0
    // The ids are cleared because the rows they belonged to were deleted above.
    for (const log of reserveEldNumbers(logs, reservedNo))
      await tx.dispatch(saveDailyLog(log.clone({ id: null })))
    // The mark never moves back: with `sentNo` 120 and `remoteNo` 115, it stays at 120.
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, Math.max(sentNo, remoteNo)))
    // The next take-over uses this number to tell recent answers from old ones, so it is stored
    // along with the dates.
    const stillAwaited = { sequenceNo: remoteNo, dates: awaitedDates }
    await tx.dispatch(
      setAppState(`awaitedLogs:${userId}`, awaitedDates.length > 0 ? stillAwaited : null),
    )

    const stored = await tx.dispatch(readDailyLogs(user!, carrier!))
    const lastSequenceNo = Math.max(stored.lastSequenceNo, minSequenceNo)
    // The reducer is called directly, because a dispatch would show logs in the store that a
    // failed transaction never saved.
    const dailyLogs = dailyLogsReducer(
      state.dailyLogs,
      setLogs(stored.logs, stored.awaitedDays, lastSequenceNo),
    )
    const updater = new DailyLogUpdater(tx, { ...state, dailyLogs })
    // If no days were awaited, only events above the phone's highest number count as recent.
    const oldAnswers = findOldAnswers(unsent, awaited?.sequenceNo ?? maxSequenceNo)
    const requestIds = oldAnswers.map(({ changeRequestId }) => changeRequestId)
    await tx.dispatch(deleteChangeRequests(userId, requestIds))
    // Comparing by identity works because `findOldAnswers` filters this same array.
    const events = unsent.filter(event => !oldAnswers.includes(event))
    const moveNo = moveEvents(updater, events, storedLogs, formerLogs)
    // If Monday and Tuesday were awaited and now only Tuesday is, Monday has arrived.
    const arrived = awaited?.dates?.filter(date => !awaitedDates.includes(date)) ?? []
    followArrivedDays(updater, arrived, awaitedDates)
    await updater.save()
    await tx.dispatch(moveRequests(userId, events, moveNo))
    const present = { ...stored, logs: updater.dailyLogs, lastSequenceNo }
    await tx.dispatch(keepLostChanges(userId, changes, present.logs))
    await tx.dispatch(dropAnsweredProposals(userId, present))
    return present
  }
  // The next transaction starts from the logs in the store, so this runs before it.
  const onSuccess = async ({ logs, awaitedDays, lastSequenceNo }: StoredLogs) =>
    dispatch(setLogs(logs, awaitedDays, lastSequenceNo))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  // The transaction has deleted and moved stored requests, so they are loaded again before a
  // download is asked for.
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
}

/**
 * Returns the events of change requests that the driver hasn't answered since the event with this
 * number. Another phone may have answered them, so the office asks about them again.
 */
function findOldAnswers(events: readonly DailyLogEvent[], sequenceNo: number) {
  // With number 10, event 8 for request A and events 9 and 12 for request B, only event 8 is
  // returned. Event 12 makes B recent, which also keeps event 9.
  const recent = events.filter(event => event.sequenceNo! > sequenceNo)
  const recentIds = new Set(recent.map(({ changeRequestId }) => changeRequestId))
  return events.filter(
    ({ changeRequestId }) => changeRequestId !== null && !recentIds.has(changeRequestId),
  )
}

/** Returns the log without the ELD events that these events added. */
function withoutEvents(log: DailyLog, events: readonly DailyLogEvent[]) {
  const numbers = getAddedNumbers(events)
  return log.clone({
    eldEvents: log.eldEvents.filter(event => !numbers.includes(event.sequenceNo)),
  })
}
