import { checkClockSync } from 'app/actions/app'
import { NEW_STREAMED_RECORD, updateDeviceInfo } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getServices, putResolve, take } from 'app/core/tasks'
import { getLogLag, type LogLag } from 'app/models/log/logClock'
import { getSavedClock, isDisputed, isProven, isSameLag } from 'app/models/vehicle/moduleClock'
import { setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.device')

/**
 * Follows the module's clock. If it's far off the phone's, asks the backend which of them is wrong,
 * because the module's records can't be used until then.
 */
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
 * Saves how far the module's clock is off. After a restart, the app can then interpret the records
 * that it already has, and the log continues by the same clock. Takes and returns the saved values
 * of the log.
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
      if (!isSameLag(lagMs, getSavedClock(connectedTo).lagMs))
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
