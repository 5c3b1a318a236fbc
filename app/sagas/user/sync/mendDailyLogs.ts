import { getLogger } from 'app/core/logging'
import { call, getServices } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { getAccessToken } from 'app/reducers/user'
import { type ReceivedDay, readDays } from './receivedDays'
import { takeOverDailyLogs } from './takeOverDailyLogs'

const logger = getLogger('app.sagas.user.sync.resources')

/** Fetches logs that are incomplete or lost here, before their remains could replace the back-end's. */
export function* mendDailyLogs() {
  const { backend, getState } = yield* getServices()
  const { all, incompleteDates } = getState().dailyLogs
  if (incompleteDates.length === 0) return
  logger.info(`fetching the incomplete daily logs of dates=${incompleteDates}`)
  const { logs: payloads, isLockedToAppInstall } = yield* call(() =>
    backend.getDailyLogs(getAccessToken(getState()), MaxDaysToSync, 0),
  )
  if (!isLockedToAppInstall) throw new BackendError(BackendError.DriverLockError)
  const received = yield* call(readDays, payloads)
  const known = new Set([...incompleteDates, ...all.map(({ date }) => date)])
  // What damage has taken without a trace may have the last numbers.
  const lost = received.filter(({ date }) => !known.has(date))
  const days = [...incompleteDates.map(date => findDay(received, date)), ...lost].filter(
    day => day?.isWhole,
  )
  if (days.length > 0) yield* call(takeOverDailyLogs, days as ReceivedDay[], false)
}

/** One that doesn't come is not there, unless it may be older than those that do. */
function findDay(received: readonly ReceivedDay[], date: string): ReceivedDay | undefined {
  const areAll = received.length < MaxDaysToSync || date > received[0].date
  const missing = areAll ? { date, log: null, isWhole: true } : undefined
  return received.find(day => day.date === date) ?? missing
}
