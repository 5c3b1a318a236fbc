import { setLogs } from 'app/actions/dailyLog'
import { needsSync } from 'app/actions/sync'
import { updateHOS } from 'app/actions/violations'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices, put, putResolve } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import { DailyLog, type DailyLogEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import {
  getUnsentDailyLogEvents,
  noteHeldLogs,
  saveChangedDailyLogs,
} from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'
import { attempt } from './attempt'
import { downloadDailyLogs } from './downloadDailyLogs'
import { mendDailyLogs } from './mendDailyLogs'

const { DOWNLOAD_DAILY_LOGS, UPLOAD_DAILY_LOGS } = SyncResources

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

  const unsent = yield* call(() => db.dispatch(getUnsentDailyLogEvents(userId)))
  const { lastUploadedSequenceNo } = unsent
  const events = unsent.events.filter(event => event.sequenceNo! <= maxSequenceNo)
  const whole = all.filter(log => !incompleteDates.includes(log.date))
  const logs = markLast(whole, events).filter(log => log.sourceSequenceNo > lastUploadedSequenceNo)
  if (logs.length === 0) {
    logger.debug('no new daily logs to upload')
    yield* call(() => db.dispatch(noteHeldLogs(userId, incompleteDates)))
    return
  }
  if (hosSnapshot?.sourceSequenceNo !== maxSequenceNo) {
    logger.warn(
      `hos snapshot is from seqno=${hosSnapshot?.sourceSequenceNo} which is out of sync with daily logs seqno=${maxSequenceNo}`,
    )
  }
  logger.debug(
    `uploading daily logs from seqNo=${lastUploadedSequenceNo + 1} to seqNo=${maxSequenceNo}`,
  )
  reportGap(events, lastUploadedSequenceNo, maxSequenceNo)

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
    yield* put(needsSync([DOWNLOAD_DAILY_LOGS]))
    return
  }
  logger.debug(`flushing daily logs=${logs.map(log => log.date)}`)
  const held = noteHeldLogs(userId, incompleteDates, events, lastUploadedSequenceNo)
  yield* putResolve(flushLogs(all, incompleteDates, maxSequenceNo, held))
}

/**
 * When an answer gets lost, the logs alone tell which events the back-end has, and the next phone which
 * numbers are taken. So one of them has those of the last event, even if that is of a log which isn't sent.
 */
function markLast(logs: readonly DailyLog[], events: readonly DailyLogEvent[]) {
  const [last, newest] = [events.at(-1), logs.at(-1)]
  if (!last || !newest) return logs
  const eldNos = getAddedNumbers(events).map(Number)
  const numbered = newest.clone({ maxEldSequenceNo: Math.max(newest.maxEldSequenceNo, ...eldNos) })
  const { createdAt: updatedAt, sequenceNo } = last
  const isMarked = DailyLog.getMaxSequenceNo(logs) >= sequenceNo!
  const marked = isMarked ? numbered : numbered.clone({ sourceSequenceNo: sequenceNo!, updatedAt })
  return [...logs.slice(0, -1), marked]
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

/** Notes up to which event the back-end has the logs, and stores the logs as they were sent. */
const flushLogs =
  (
    logs: readonly DailyLog[],
    incompleteDates: readonly string[],
    maxSequenceNo: number,
    noteHeld: StorageOperation<void>,
  ): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const userId = logs[0].userId!
    const flush: StorageOperation<readonly DailyLog[]> = async tx => {
      await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, maxSequenceNo))
      await tx.dispatch(setAppState(`knownLogs:${userId}`, null))
      await tx.dispatch(noteHeld)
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
