import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices } from 'app/core/tasks'
import { isDate } from 'app/core/time/days'
import { BackendError } from 'app/models/BackendError'
import type { AwaitedDays } from 'app/models/log/awaitedDays'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { sortLogs } from 'app/models/log/dailyLogUtils'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'

/** The backend's log of a day. */
export interface ReceivedDay {
  date: string
  /** The readable part of the log, or null. */
  log: DailyLog | null
  /** False if a part of the log can't be read. The phone waits for it then. */
  isComplete: boolean
}

const logger = getLogger('app.sagas.user.sync.resources')

/** Fetches the latest logs that changed after the event with this number, oldest first. */
export function* fetchDays(sequenceNo: number) {
  const { backend, getState } = yield* getServices()
  logger.debug(`syncing daily logs, minSequenceNo=${sequenceNo}`)
  const { logs: payloads, isLockedToAppInstall } = yield* call(() =>
    backend.getDailyLogs(getAccessToken(getState()), MaxDaysToSync, sequenceNo),
  )
  if (!isLockedToAppInstall) throw new BackendError(BackendError.DriverLockError)

  const { carrier, dailyLogs, user } = getState()
  const dated = payloads.filter(({ date }) => isDate(date))
  // A log that can't be read doesn't affect the others.
  const read = yield* mapInSlices(dated, DailyLog.partFromBackend)
  const days = read.map(({ record, damaged }, index): ReceivedDay => {
    const date = dated[index].date as string
    const isComplete = record !== null && damaged.length === 0
    if (!isComplete)
      logger.error(`the daily log of date=${date} makes no sense, unusable=${damaged}`)
    return { date, log: record?.clone({ userId: user!.id }) ?? null, isComplete }
  })

  const dates = payloads.map(({ date }) => (isDate(date) ? date : null))
  const latest = LogDate.latest(MaxDaysToSync, carrier!)
  const known = new Set([...latest, ...dailyLogs.all.map(({ date }) => date)])
  const undated = findUndated(dates, [...known], dailyLogs.awaitedDays)
  return sortLogs([...days, ...undated.map(date => ({ date, log: null, isComplete: false }))])
}

/**
 * Returns the known days that entries without a date may belong to. These are the days between the
 * dates of the neighboring entries.
 */
function findUndated(
  dates: readonly (string | null)[],
  known: readonly string[],
  awaitedDays: AwaitedDays,
) {
  const dated = dates.flatMap((date, index) => (date === null ? [] : { date, index }))
  const start = { date: '', index: -1 }
  return [start, ...dated].flatMap((previous, i) => {
    const next = dated[i]
    const count = (next?.index ?? dates.length) - previous.index - 1
    if (count === 0) return []
    const possible = known.filter(date => previous.date < date && (!next || date < next.date))
    // Each entry belongs to one day. Don't wait for more days than before. Otherwise, an entry
    // without a date at the end of the list would prevent all later uploads.
    const awaited = awaitedDays === 'all' ? [] : possible.filter(date => awaitedDays.includes(date))
    return awaited.length < count ? possible : awaited
  })
}

/** Returns the number of the last event that the backend is known to have. */
export const getLastKnownNo = (days: readonly ReceivedDay[]) =>
  DailyLog.getMaxSequenceNo(days.flatMap(({ log }) => log ?? []))
