import { needsSync } from 'app/actions/sync'
import { updateHOS } from 'app/actions/violations'
import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices, put, putResolve } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { areAnyAwaited, isAwaited } from 'app/models/log/awaitedDays'
import { DailyLog, type DailyLogEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState } from 'app/services/localStorage/appState'
import { getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import { attempt } from './attempt'
import { followBackend } from './downloadDailyLogs'
import { markLogsSent } from './markLogsSent'
import { fetchDays } from './receivedDays'
import { takeOverDailyLogs } from './takeOverDailyLogs'

const { UPLOAD_DAILY_LOGS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Uploads the events that the backend doesn't have yet, and the logs as they made them. */
export function* uploadDailyLogs() {
  const { backend, db, getState } = yield* getServices()
  const userId = getState().user!.id!
  const getUnsent = () => db.dispatch(getUnsentDailyLogEvents(userId))
  const isWaiting = ({ date }: DailyLogEvent) => isAwaited(getState().dailyLogs.awaitedDays, date)
  if (areAnyAwaited(getState().dailyLogs.awaitedDays) && (yield* call(getUnsent)).some(isWaiting))
    yield* attempt(UPLOAD_DAILY_LOGS, 'download awaited daily logs', followBackend)
  yield* attempt(UPLOAD_DAILY_LOGS, 'refresh the hours of service', () => putResolve(updateHOS()))
  // Read these together, so that they match. Later events are uploaded next time.
  const { dailyLogs, violations } = getState()
  const { all, awaitedDays, maxSequenceNo } = dailyLogs
  const { hosSnapshot } = violations

  const sentNo = (yield* call(() => db.dispatch(getAppState(`dailyLogsSync:${userId}`)))) ?? 0
  const unsent = yield* call(getUnsent)
  const isDue = (date: string, no: number) => no > sentNo && !isAwaited(awaitedDays, date)
  const events = unsent.filter(
    ({ date, sequenceNo: no }) => isDue(date, no!) && no! <= maxSequenceNo,
  )
  const logs = all.filter(log => isDue(log.date, log.sourceSequenceNo))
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
  const lastNo = DailyLog.getMaxSequenceNo(logs, events.at(-1)?.sequenceNo ?? 0)
  reportGap(events, sentNo, lastNo)

  const logData = yield* mapInSlices(logs, log => log.toBackend())
  const eventData = yield* mapInSlices(events, event => event.toBackend())
  const hosData = hosSnapshot?.toBackend() ?? null
  const send = () =>
    backend.updateDailyLogs(getAccessToken(getState()), logData, eventData, hosData)
  if (yield* isAccepted(send)) {
    logger.debug(`flushing daily logs=${logs.map(log => log.date)}`)
    yield* putResolve(markLogsSent(events, lastNo, all))
  } else yield* put(needsSync([UPLOAD_DAILY_LOGS]))
}

/**
 * Returns false if the backend already had later events. The upload is then no longer up to date.
 */
function* isAccepted(send: () => Promise<void>) {
  for (const isRepeated of [false, true]) {
    try {
      yield* call(send)
      return true
    } catch (error) {
      if (!BackendError.matchesCode(error, BackendError.StaleOperation)) throw error
    }
    logger.info('caught stale daily log sync')
    if (yield* followBackend()) return false
    // A single refusal may have been a mistake.
    if (isRepeated) yield* skipNumbers()
  }
  return false
}

/**
 * Continues with much higher event numbers. The later events are in none of the backend's readable
 * logs, so nothing shows which numbers are free. If another phone has skipped numbers, too, the next
 * refusal skips more.
 */
function* skipNumbers() {
  const { maxSequenceNo } = (yield* getServices()).getState().dailyLogs
  const days = yield* fetchDays(0)
  yield* takeOverDailyLogs(days, maxSequenceNo + 1_000_000)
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
