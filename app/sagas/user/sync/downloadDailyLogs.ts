import { loadDailyLog, maybeMigrateDailyLogs } from 'app/actions/dailyLog'
import { AWAITED_LOGS_ARRIVED } from 'app/actions/eld/types'
import { updateMinDailyLogSyncDate } from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { areAnyAwaited, isAwaited } from 'app/models/log/awaitedDays'
import { isDrivingNow } from 'app/models/log/specialUse'
import type { DailyLogEvent } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import { SyncResources } from 'app/models/syncResources'
import type { DailyLogsState } from 'app/reducers/dailyLogs'
import { getAppState } from 'app/services/localStorage/appState'
import { awaitAllLogs, getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import { endsRun } from './attempt'
import { markLogsSent } from './markLogsSent'
import { fetchDays, getLastKnownNo, type ReceivedDay } from './receivedDays'
import { takeOverDailyLogs } from './takeOverDailyLogs'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Fetches what the backend has and this phone lacks. Usually that is nothing, because only the
 * phone that holds the driver writes the logs. `overwrite` is set for a login.
 */
export function* downloadDailyLogs(overwrite: boolean) {
  const { getState } = yield* getServices()
  const { carrier, dailyLogs, user } = getState()
  if (!carrier || !user) return
  try {
    yield* followBackend()
  } catch (error) {
    rethrowInterrupt(error)
    if (!overwrite || (yield* endsRun(error))) throw error
    yield* awaitDailyLogs()
    if (dailyLogs.today) throw error
    // The driver can use a new phone even if the backend can't deliver the logs.
    logger.error(`going on without the back-end's daily logs, error=${describeError(error)}`)
  }
}

/**
 * Returns true if the backend had later events than this phone knew. The phone then continues from
 * these.
 */
export function* followBackend() {
  const { db, getState } = yield* getServices()
  const { dailyLogs, user } = getState()
  const { all, awaitedDays, today } = dailyLogs
  const userId = user!.id!
  const sentNo = (yield* call(() => db.dispatch(getAppState(`dailyLogsSync:${userId}`)))) ?? 0
  const isWaiting = areAnyAwaited(awaitedDays)
  const days = yield* fetchDays(isWaiting ? 0 : sentNo)
  const remoteNo = getLastKnownNo(days)
  const unsent =
    days.length > 0 ? yield* call(() => db.dispatch(getUnsentDailyLogEvents(userId))) : []
  const isNew = hasNews(days, awaitedDays, sentNo, unsent)
  if (!isNew && remoteNo <= sentNo) {
    logger.debug('no new daily logs')
    yield* putResolve(updateMinDailyLogSyncDate())
    return false
  }

  const dates = days.map(({ date }) => date)
  logger.info(`found ${days.length} new daily logs with maxSequenceNo=${remoteNo} dates=${dates}`)
  if (isNew) {
    // The logs that are replaced must all be from the same moment.
    const latest = isWaiting || sentNo === 0 ? days : yield* fetchDays(0)
    yield* takeOverDailyLogs(latest)
    // A phone that died while driving has left its drive open.
    if (awaitedDays === 'all' && !(today && isDrivingNow(today)))
      yield* put({ type: AWAITED_LOGS_ARRIVED })
  } else {
    const isSent = ({ date, sequenceNo }: DailyLogEvent) =>
      sequenceNo! <= remoteNo && !isAwaited(awaitedDays, date)
    yield* putResolve(markLogsSent(unsent.filter(isSent), remoteNo, all))
  }
  yield* putResolve(updateMinDailyLogSyncDate(dates[0]))
  yield* putResolve(maybeMigrateDailyLogs())
  yield* put(needsSync([SyncResources.UPLOAD_DAILY_LOGS]))
  return true
}

/**
 * Returns false if the logs only contain what this phone uploaded itself, without getting a
 * response.
 */
function hasNews(
  days: readonly ReceivedDay[],
  awaitedDays: DailyLogsState['awaitedDays'],
  sentNo: number,
  unsent: readonly DailyLogEvent[],
) {
  const unreadable = days.filter(({ isComplete }) => !isComplete).map(({ date }) => date)
  if (awaitedDays === 'all' || `${unreadable}` !== `${awaitedDays}`) return true
  return days.some(({ log, isComplete }) => {
    if (!log || !isComplete || log.sourceSequenceNo <= sentNo) return false
    // A log has the time of the last event that changed it. Another phone's event has another time.
    const event = unsent.find(({ sequenceNo }) => sequenceNo === log.sourceSequenceNo)
    return !event || !recordEquals(event.createdAt, log.updatedAt)
  })
}

/** Another phone may have changed the logs, so nothing is uploaded until they arrive. */
function* awaitDailyLogs() {
  const { db, getState } = yield* getServices()
  yield* call(() => db.dispatch(awaitAllLogs(getState().user!.id!)))
  yield* putResolve(loadDailyLog())
}
