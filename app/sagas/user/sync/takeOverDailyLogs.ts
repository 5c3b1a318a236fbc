import { getRequestsAbout, moveRequests } from 'app/actions/changeRequests/moveRequests'
import { dropAnsweredProposals } from 'app/actions/changeRequests/proposals'
import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import {
  DailyLogUpdater,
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
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { LogDate } from 'app/models/log/LogDate'
import { type ChangeRequests, DailyLog, type DailyLogEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { dailyLogsReducer } from 'app/reducers/dailyLogs'
import { type AppState, getAppState, setAppState } from 'app/services/localStorage/appState'
import { deleteAllChangeRequests } from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogEventsSinceSequenceNo,
  deleteDailyLogsAndEventsModifiedSinceSequenceNo,
  deleteDailyLogsAtDates,
  getDailyLogEventsSinceSequenceNo,
  getHeldDailyLogEvents,
  getLastDailyLogParts,
  getLastSequenceNo,
  noteHeldLogs,
  saveChangedDailyLogs,
  saveDailyLog,
  saveIncompleteDailyLog,
} from 'app/services/localStorage/dailyLogs'
import { deleteModel } from 'app/services/localStorage/records'
import type { State } from 'app/types'
import type { ReceivedLogs } from './readDailyLogPayloads'

type AwaitedLogs = AppState['awaitedLogs:0']

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * The numbers of new events must come after those of unknown logs: no driver has so many. They also come
 * after those of another phone that could not read the logs either, as it gave them earlier.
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
    await tx.dispatch(saveChangedDailyLogs(userId, all, incompleteDates))
    const sequenceNo = await tx.dispatch(getLastSequenceNo(userId))
    await tx.dispatch(setAppState(key, { sequenceNo }))
  }
  yield* call(() => db.dispatch(noteNumbers))
  yield* putResolve(loadDailyLog())
}

/**
 * The same logs can't be read again, and nothing was sent meanwhile. Those that were begun here since must
 * not replace what another phone may have written.
 */
export function* doubtAgain(receivedDates: readonly string[]) {
  const { db, getState } = yield* getServices()
  const state = getState()
  yield* call(() => db.dispatch(doubtOtherLogs(state.user!.id!, receivedDates, state)))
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
 * Puts the back-end's logs in the place of the phone's, and on top of them what was recorded here since
 * `sentNo`, the last event that the back-end is known to have.
 */
export function* takeOverDailyLogs(
  received: ReceivedLogs,
  hasUnsent: boolean,
  sentNo: number | null,
  awaited: AwaitedLogs | null,
) {
  const { db, dispatch, getState } = yield* getServices()
  const userId = getState().user!.id!
  const known = [...received.logs, ...received.parts]
  const dates = known.map(log => log.date)
  // Perhaps only those came that have changed since.
  const minSequenceNo = received.hasUnknown ? (sentNo ?? 0) : 0
  const maxKnownSequenceNo = DailyLog.getMaxSequenceNo(known, minSequenceNo)
  const maxRemoteSequenceNo = received.hasUnknown
    ? findFreeNumber(maxKnownSequenceNo)
    : maxKnownSequenceNo
  const isReplaced = (date: string) => hasUnsent || received.hasUnknown || dates.includes(date)
  const replaceLogs: StorageOperation<StoredLogs> = async tx => {
    const state = getState()
    const { all, incompleteDates, maxSequenceNo } = state.dailyLogs
    const lastSequenceNo = awaited?.sequenceNo ?? maxSequenceNo
    const unsent = await tx.dispatch(findUnsentChanges(userId, all))
    const storedLogs = await tx.dispatch(getLastDailyLogParts(userId, MaxDaysToSync))
    // Where damage has taken that number, everything may have been sent.
    const taken = await tx.dispatch(takeOutEvents(userId, sentNo ?? lastSequenceNo, isReplaced))
    // The office asks again about its change requests.
    const events = hasUnsent
      ? taken.filter(event => !event.changeRequestId || event.sequenceNo! > lastSequenceNo)
      : taken
    const requests = await tx.dispatch(getRequestsAbout(userId, events))
    const stillHeld = incompleteDates.filter(date => !isReplaced(date))
    await tx.dispatch(noteHeldLogs(userId, stillHeld))
    if (hasUnsent) {
      const lastUploadedSequenceNo =
        (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
      logger.warn(
        `detected stale daily logs, modified concurrently with remote daily logs causing a divergence in the daily log sequenceNo, lastUploadedSequenceNo=${lastUploadedSequenceNo}, maxRemoteSequenceNo=${maxRemoteSequenceNo} and maxLocalSequenceNo=${lastSequenceNo}`,
      )
      await tx.dispatch(deleteAllLogs(userId))
    } else if (!awaited) {
      const kept = all.filter(log => !dates.includes(log.date))
      await tx.dispatch(saveChangedDailyLogs(userId, kept, incompleteDates))
    }
    await tx.dispatch(saveReceivedLogs(userId, received))
    if (received.hasUnknown) await tx.dispatch(doubtOtherLogs(userId, dates, state))
    await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, maxRemoteSequenceNo))
    const knownNo = received.hasUnknown ? maxKnownSequenceNo : null
    await tx.dispatch(setAppState(`knownLogs:${userId}`, knownNo))
    await tx.dispatch(setAppState(`awaitedLogs:${userId}`, null))
    const stored = await tx.dispatch(readDailyLogs(userId))
    const present =
      events.length > 0
        ? await tx.dispatch(recordAgain(events, requests, storedLogs, stored, state))
        : stored
    await tx.dispatch(keepLostChanges(userId, unsent, present.logs))
    await tx.dispatch(dropAnsweredProposals(userId, present))
    return present
  }
  // Before the next transaction, which starts from the logs in the store.
  const onSuccess = async ({ logs, incompleteDates }: StoredLogs) =>
    dispatch(setLogs(logs, incompleteDates))
  yield* call(() => db.dispatch(replaceLogs, { onSuccess }))
  yield* putResolve(loadChangeRequests())
  yield* put(needsSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
}

/**
 * Removes, and gives, what goes on top of the back-end's logs: the events after the given one, and those
 * that were held back. The stored logs are without them.
 */
const takeOutEvents =
  (
    userId: number,
    lastSequenceNo: number,
    isReplaced: (date: string) => boolean,
  ): StorageOperation<DailyLogEvent[]> =>
  async tx => {
    const events = await tx.dispatch(getDailyLogEventsSinceSequenceNo(userId, lastSequenceNo))
    await tx.dispatch(deleteDailyLogEventsSinceSequenceNo(userId, lastSequenceNo))
    const held = await tx.dispatch(getHeldDailyLogEvents(userId))
    const replaced = held.filter(event => isReplaced(event.date))
    for (const event of replaced) await tx.dispatch(deleteModel(event))
    return [...replaced, ...events]
  }

const saveReceivedLogs =
  (userId: number, { logs, parts }: ReceivedLogs): StorageOperation<void> =>
  async tx => {
    const dates = [...logs, ...parts].map(log => log.date)
    const replaced = await tx.dispatch(deleteDailyLogsAtDates(userId, dates))
    const added = dates.length - replaced
    logger.debug(`replacing ${replaced} daily logs and adding ${added} new daily logs`)
    for (const log of logs) await tx.dispatch(saveDailyLog(log))
    for (const part of parts) await tx.dispatch(saveIncompleteDailyLog(userId, part.date, part))
  }

/** Any day but those that came may be one that another phone has changed. */
const doubtOtherLogs =
  (userId: number, receivedDates: readonly string[], { carrier }: State): StorageOperation<void> =>
  async tx => {
    const latest = LogDate.latest(MaxDaysToSync, carrier!)
    const doubtful = latest.filter(date => !receivedDates.includes(date))
    const parts = await tx.dispatch(getLastDailyLogParts(userId, MaxDaysToSync))
    await tx.dispatch(deleteDailyLogsAtDates(userId, doubtful))
    for (const date of doubtful) {
      // The other phone has counted on.
      const part = parts.find(log => log.date === date)?.clone({ maxEldSequenceNo: 0 })
      await tx.dispatch(saveIncompleteDailyLog(userId, date, part))
    }
  }

/** Puts what was recorded meanwhile on top of the logs that have come. */
const recordAgain =
  (
    events: readonly DailyLogEvent[],
    requests: readonly ChangeRequests.AssignLocalEldEvents[],
    storedLogs: DailyLogs,
    { logs, incompleteDates }: StoredLogs,
    state: State,
  ): StorageOperation<StoredLogs> =>
  async tx => {
    const dailyLogs = dailyLogsReducer(state.dailyLogs, setLogs(logs, incompleteDates))
    const updater = new DailyLogUpdater(tx, { ...state, dailyLogs })
    const moveNo = moveEvents(updater, events, storedLogs, state.dailyLogs.all)
    await updater.save()
    await tx.dispatch(moveRequests(requests, moveNo))
    return { logs: updater.dailyLogs, incompleteDates }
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
