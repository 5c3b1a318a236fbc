import { setLogs } from 'app/actions/dailyLog'
import { needsSync } from 'app/actions/sync'
import { updateHOS } from 'app/actions/violations'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices, put, putResolve } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { DailyLog, type DailyLogEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import {
  getUnsentDailyLogEvents,
  markDailyLogEventsSent,
  saveChangedDailyLogs,
} from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'
import { attempt } from './attempt'
import { downloadDailyLogs } from './downloadDailyLogs'
import { mendDailyLogs } from './mendDailyLogs'
import { doubtDailyLogs } from './takeOverDailyLogs'

const { UPLOAD_DAILY_LOGS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Sends the events that the back-end does not have yet, and the logs as they made them. */
export function* uploadDailyLogs() {
  const { backend, db, getState } = yield* getServices()
  const awaited = yield* call(() => db.dispatch(getAppState(`awaitedLogs:${getState().user!.id!}`)))
  // Those here must not replace what another phone may have added.
  if (awaited) yield* call(downloadDailyLogs, false)
  yield* call(attempt, UPLOAD_DAILY_LOGS, 'mend incomplete daily logs', mendDailyLogs)
  yield* call(attempt, UPLOAD_DAILY_LOGS, 'refresh the hours of service', () =>
    putResolve(updateHOS()),
  )
  // Read together, so that they fit each other. Later events go with the next upload.
  const { dailyLogs, user, violations } = getState()
  const { all, incompleteDates, maxSequenceNo } = dailyLogs
  const { hosSnapshot } = violations
  const userId = user!.id!

  const sentNo = (yield* call(() => db.dispatch(getAppState(`dailyLogsSync:${userId}`)))) ?? 0
  const unsent = yield* call(() => db.dispatch(getUnsentDailyLogEvents(userId)))
  // What an incomplete log makes of its day must not replace the back-end's, so its events wait as well.
  const isDue = ({ date, sequenceNo }: DailyLogEvent) =>
    sequenceNo! > sentNo && sequenceNo! <= maxSequenceNo && !incompleteDates.includes(date)
  const events = unsent.filter(isDue)
  const logs = all.filter(
    log => log.sourceSequenceNo > sentNo && !incompleteDates.includes(log.date),
  )
  if (logs.length === 0) {
    logger.debug('no new daily logs to upload')
    return
  }
  if (hosSnapshot?.sourceSequenceNo !== maxSequenceNo) {
    logger.warn(
      `hos snapshot is from seqno=${hosSnapshot?.sourceSequenceNo} which is out of sync with daily logs seqno=${maxSequenceNo}`,
    )
  }
  logger.debug(`uploading daily logs from seqNo=${sentNo + 1} to seqNo=${maxSequenceNo}`)
  reportGap(events, sentNo, DailyLog.getMaxSequenceNo(logs))

  const logData = yield* mapInSlices(logs, log => log.toBackend())
  const eventData = yield* mapInSlices(events, event => event.toBackend())
  const hosData = hosSnapshot?.toBackend() ?? null
  try {
    yield* call(() =>
      backend.updateDailyLogs(getAccessToken(getState()), logData, eventData, hosData),
    )
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.StaleOperation)) throw error
    logger.info('caught stale daily log sync')
    yield* call(downloadDailyLogs, false)
    const knownNo = yield* call(() => db.dispatch(getAppState(`dailyLogsSync:${userId}`)))
    if ((knownNo ?? 0) <= sentNo) {
      yield* call(
        doubtDailyLogs,
        logs.map(({ date }) => date),
      )
    }
    yield* put(needsSync([UPLOAD_DAILY_LOGS]))
    return
  }
  logger.debug(`flushing daily logs=${logs.map(log => log.date)}`)
  yield* putResolve(flushLogs(all, incompleteDates, logs, events))
}

function reportGap(
  events: readonly DailyLogEvent[],
  lastUploadedSequenceNo: number,
  maxSequenceNo: number,
) {
  const [min, max] = [events.at(0)?.sequenceNo, events.at(-1)?.sequenceNo]
  if (min === lastUploadedSequenceNo + 1 && max === maxSequenceNo) return
  logger.error(
    `invalid update to daily logs with minEventSequenceNo=${min}, maxEventSequenceNo=${max}, maxSourceSequenceNo=${maxSequenceNo}, lastUploadedSequenceNo=${lastUploadedSequenceNo}`,
  )
}

/** Notes what the back-end has, and stores the logs as they were sent. */
const flushLogs =
  (
    logs: readonly DailyLog[],
    incompleteDates: readonly string[],
    sentLogs: readonly DailyLog[],
    events: readonly DailyLogEvent[],
  ): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const userId = logs[0].userId!
    const sentNo = DailyLog.getMaxSequenceNo(sentLogs, events.at(-1)?.sequenceNo ?? 0)
    const flush: StorageOperation<readonly DailyLog[]> = async tx => {
      await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, sentNo))
      await tx.dispatch(markDailyLogEventsSent(events))
      return tx.dispatch(saveChangedDailyLogs(userId, logs, incompleteDates))
    }
    const noteIds = async (stored: readonly DailyLog[]) => {
      const ids = new Map(stored.map(log => [log.date, log.id]))
      const { all } = getState().dailyLogs
      const noted = all.map(log =>
        log.userId === userId ? log.clone({ id: log.id ?? ids.get(log.date) }) : log,
      )
      if (noted.some((log, index) => log !== all[index])) dispatch(setLogs(noted))
    }
    await db.dispatch(flush, { onSuccess: noteIds })
  }
