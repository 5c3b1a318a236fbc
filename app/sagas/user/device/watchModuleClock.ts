import { checkClockSync } from 'app/actions/app'
import { NEW_STREAMED_RECORD, updateDeviceInfo } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getServices, putResolve, take } from 'app/core/tasks'
import { getCorrection, isDisputed, isSameLag, isSettled } from 'app/models/vehicle/moduleClock'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.device')

/** Until it is known whose clock is wrong, nothing of what the module tells can be recorded. */
export function* watchModuleClock() {
  const { getState } = yield* getServices()
  while (true) {
    yield* take(NEW_STREAMED_RECORD)
    if (isDisputed(getState().device.moduleClock)) yield* putResolve(checkClockSync())
    yield* putResolve(rememberCorrection())
  }
}

/** After a restart the records up to then can be read without the module. */
const rememberCorrection =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectedTo, moduleClock } = getState().device
    if (!connectedTo?.id || !isSettled(moduleClock)) return
    const clockCorrection = getCorrection(moduleClock)
    if (isSameLag(clockCorrection, connectedTo.deviceInfo?.clockCorrection ?? 0)) return
    try {
      await dispatch(updateDeviceInfo({ clockCorrection }))
    } catch (error) {
      logger.warn(`failed to remember the module's clock, error=${describeError(error)}`)
    }
  }
