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

/**
 * The delay between tries. It fits into the few seconds that an iPhone gives an app in the
 * background.
 */
const retryMs = 5000

/**
 * Asks the phone's Bluetooth to reconnect to a lost module until it's back. In the background, only
 * this brings it back, because scans find nothing there.
 */
export function* reconnectModules() {
  const { getState } = yield* getServices()
  while (true) {
    const lost = findLost(getState())
    if (!lost) yield* take(() => findLost(getState()) !== null)
    else if (!(yield* reconnect(lost))) yield* delay(retryMs)
  }
}

/** Returns false if the attempt failed, so the caller waits before trying again. */
function* reconnect(lost: Device) {
  const { devices, getState } = yield* getServices()
  try {
    const { found } = yield* race({
      found: call(() => devices.reconnect(lost)),
      end: take(() => findLost(getState()) === null),
    })
    if (found) yield* putResolve(deviceFound(found))
    return findLost(getState()) === null
  } catch (error) {
    rethrowInterrupt(error)
    logger.debug(`cannot recall ${lost.displayName}, error=${describeError(error)}`)
    return false
  } finally {
    yield* shield(() => devices.stopReconnecting())
  }
}

/**
 * Returns the module to reconnect to, or null. Bluetooth forgets every request when it is switched
 * off.
 */
function findLost(state: State) {
  const { bleState, lostDevice } = state.device
  return lostDevice && bleState === 'PoweredOn' && mayConnect(lostDevice, state) ? lostDevice : null
}
