import { type Copies, recoverDailyLogs } from 'app/actions/dailyLog'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, putResolve } from 'app/core/tasks'
import { isDate } from 'app/core/time/days'
import { BackendError } from 'app/models/BackendError'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { DailyLog } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'

const logger = getLogger('app.sagas.user.sync.resources')

/** Fetches logs that are incomplete here, before their remains could replace the back-end's. */
export function* mendDailyLogs() {
  const { backend, getState } = yield* getServices()
  const { incompleteDates } = getState().dailyLogs
  if (incompleteDates.length === 0) return
  logger.info(`fetching the incomplete daily logs of dates=${incompleteDates}`)
  const { logs: payloads, isLockedToAppInstall } = yield* call(() =>
    backend.getDailyLogs(getAccessToken(getState()), MaxDaysToSync, 0),
  )
  if (!isLockedToAppInstall) throw new BackendError(BackendError.DriverLockError)
  const copies = findCopies(payloads as { date?: string }[], incompleteDates)
  if (copies.size > 0) yield* putResolve(recoverDailyLogs(copies))
}

/** A copy that can't be read, or may be older than those that came, is waited for. */
function findCopies(payloads: readonly { date?: string }[], dates: readonly string[]): Copies {
  const copies = new Map<string, DailyLog | null>()
  const [oldest = ''] = payloads.map(({ date }) => date ?? '').sort()
  const areKnown = payloads.every(({ date }) => isDate(date))
  for (const date of dates) {
    const payload = payloads.find(payload => payload.date === date)
    try {
      if (payload) copies.set(date, DailyLog.fromBackend(payload))
      else if (areKnown && (payloads.length < MaxDaysToSync || date > oldest)) {
        copies.set(date, null)
      }
    } catch (error) {
      logger.error(`the copy of date=${date} is unreadable, error=${describeError(error)}`)
    }
  }
  return copies
}
