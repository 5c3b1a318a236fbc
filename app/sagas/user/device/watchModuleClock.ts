import { checkClockSync } from 'app/actions/app'
import { NEW_STREAMED_RECORD, updateDeviceInfo } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getServices, putResolve, take } from 'app/core/tasks'
import { getLogLag, type LogLag } from 'app/models/log/logClock'
import { isDisputed, isProven, isSameLag, recallClock } from 'app/models/vehicle/moduleClock'
import { setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.device')

/** Until it is known whose clock is wrong, nothing of what the module tells can be recorded. */
export function* watchModuleClock() {
  const { getState } = yield* getServices()
  let stored: LogLag | null = null
  while (true) {
    yield* take(NEW_STREAMED_RECORD)
    if (isDisputed(getState().device.moduleClock)) yield* putResolve(checkClockSync())
    stored = yield* putResolve(rememberClock(stored))
  }
}

/**
 * After a restart the records up to then can be read without the module, and the log goes on by its
 * clock. Takes and gives what is stored of the log's.
 */
const rememberClock =
  (stored: LogLag | null): AsyncAction<LogLag | null> =>
  async ({ db, dispatch, getState }) => {
    const { device, user } = getState()
    const { connectedTo, moduleClock } = device
    if (!connectedTo?.id || !user || !isProven(moduleClock)) return stored
    const { lagMs, phoneLeadMs } = moduleClock
    const logLag = { lagMs: getLogLag(moduleClock), phoneLeadMs }
    try {
      if (!isSameLag(lagMs, recallClock(connectedTo).lagMs))
        await dispatch(updateDeviceInfo({ clockLagMs: lagMs }))
      const isStored = stored?.phoneLeadMs === phoneLeadMs && isSameLag(logLag.lagMs, stored.lagMs)
      if (isStored) return stored
      await db.dispatch(setAppState(`logLag:${user.id!}`, logLag))
      return logLag
    } catch (error) {
      logger.warn(`failed to remember the module's clock, error=${describeError(error)}`)
      return stored
    }
  }
