import { deviceFound, mayConnect } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  call,
  delay,
  getServices,
  putResolve,
  race,
  rethrowInterrupt,
  shield,
  take,
} from 'app/core/tasks'
import type { Device } from 'app/models/ModelRegistry'
import type { State } from 'app/types'

const logger = getLogger('app.sagas.user.device')

/** Short enough for the few seconds that an iPhone gives the application in the background. */
const retryMs = 5000

/**
 * Has the phone's Bluetooth ask for a module whose link was lost until it is back. In the background
 * only that brings it back: there the scan finds nothing.
 */
export function* recallModules() {
  const { getState } = yield* getServices()
  while (true) {
    const lost = findLost(getState())
    if (!lost) yield* take(() => findLost(getState()) !== null)
    else if (!(yield* recall(lost))) yield* delay(retryMs)
  }
}

/** Gives false if it failed, so that it makes no sense to ask again at once. */
function* recall(lost: Device) {
  const { devices, getState } = yield* getServices()
  try {
    const { found } = yield* race({
      found: call(() => devices.recall(lost)),
      end: take(() => findLost(getState()) === null),
    })
    if (found) yield* putResolve(deviceFound(found))
    return findLost(getState()) === null
  } catch (error) {
    rethrowInterrupt(error)
    logger.debug(`cannot recall ${lost.displayName}, error=${describeError(error)}`)
    return false
  } finally {
    yield* shield(() => devices.endRecall())
  }
}

/** The module to ask for. Bluetooth forgets every request when it is switched off. */
function findLost(state: State) {
  const { bleState, lostDevice } = state.device
  return lostDevice && bleState === 'PoweredOn' && mayConnect(lostDevice, state) ? lostDevice : null
}
