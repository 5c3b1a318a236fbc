import { checkClockSync } from 'app/actions/app'
import { NEW_STREAMED_RECORD, updateDeviceInfo } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getServices, putResolve, take } from 'app/core/tasks'
import { isDisputed, isProven, isSameLag, recallClock } from 'app/models/vehicle/moduleClock'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.device')

/** Until it is known whose clock is wrong, nothing of what the module tells can be recorded. */
export function* watchModuleClock() {
  const { getState } = yield* getServices()
  while (true) {
    yield* take(NEW_STREAMED_RECORD)
    if (isDisputed(getState().device.moduleClock)) yield* putResolve(checkClockSync())
    yield* putResolve(rememberClock())
  }
}

/** After a restart the records up to then can be read without the module. */
const rememberClock =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectedTo, moduleClock } = getState().device
    if (!connectedTo?.id || !isProven(moduleClock)) return
    const clockLagMs = moduleClock.lagMs
    if (isSameLag(clockLagMs, recallClock(connectedTo).lagMs)) return
    try {
      await dispatch(updateDeviceInfo({ clockLagMs }))
    } catch (error) {
      logger.warn(`failed to remember the module's clock, error=${describeError(error)}`)
    }
  }
