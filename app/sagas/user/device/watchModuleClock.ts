import { checkClockSync } from 'app/actions/app'
import { NEW_STREAMED_RECORD, updateDeviceInfo } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getServices, putResolve, take } from 'app/core/tasks'
import {
  getLogLag,
  isDisputed,
  isProven,
  isSameLag,
  recallClock,
} from 'app/models/vehicle/moduleClock'
import { setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.device')

/** Until it is known whose clock is wrong, nothing of what the module tells can be recorded. */
export function* watchModuleClock() {
  const { getState } = yield* getServices()
  let storedLagMs: number | null = null
  while (true) {
    yield* take(NEW_STREAMED_RECORD)
    if (isDisputed(getState().device.moduleClock)) yield* putResolve(checkClockSync())
    storedLagMs = yield* putResolve(rememberClock(storedLagMs))
  }
}

/**
 * After a restart the records up to then can be read without the module, and the log goes on by its
 * clock. Takes and gives how far the log is behind by what is stored.
 */
const rememberClock =
  (storedLagMs: number | null): AsyncAction<number | null> =>
  async ({ db, dispatch, getState }) => {
    const { device, user } = getState()
    const { connectedTo, moduleClock } = device
    if (!connectedTo?.id || !user || !isProven(moduleClock)) return storedLagMs
    const { lagMs } = moduleClock
    const logLagMs = getLogLag(moduleClock)
    try {
      if (!isSameLag(lagMs, recallClock(connectedTo).lagMs))
        await dispatch(updateDeviceInfo({ clockLagMs: lagMs }))
      if (storedLagMs !== null && isSameLag(logLagMs, storedLagMs)) return storedLagMs
      await db.dispatch(setAppState(`logLag:${user.id!}`, logLagMs))
      return logLagMs
    } catch (error) {
      logger.warn(`failed to remember the module's clock, error=${describeError(error)}`)
      return storedLagMs
    }
  }
