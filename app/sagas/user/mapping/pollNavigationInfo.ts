/*
 * Asks the engine for the navigation info at intervals while guidance is active, and sleeps until
 * NAVIGATION_STARTED otherwise.
 */
import { NAVIGATION_ENDED, NAVIGATION_STARTED, UPDATE_NAV_INFO } from 'app/actions/mapping/types'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, delay, getServices, put, race, rethrowInterrupt, take } from 'app/core/tasks'

const logger = getLogger('app.sagas.user.mapping')

const intervalMs = 10_900

/** Updates the remaining distance while the driver is being guided. */
export function* pollNavigationInfo() {
  const { getState, mapping } = yield* getServices()
  while (true) {
    if (!getState().mapping.isNavigating) yield* take(NAVIGATION_STARTED)
    try {
      const info = yield* call(() => mapping.sdk.getNavigationInfo())
      // Guidance may have ended during the call. Late info would then put a distance back into the
      // store.
      if (getState().mapping.isNavigating) yield* put({ type: UPDATE_NAV_INFO, ...info })
    } catch (error) {
      rethrowInterrupt(error)
      logger.info(`no navigation info: ${describeError(error)}`)
    }
    // The end of the guidance cuts the pause short, and the loop goes back to waiting for a start.
    yield* race({ end: take(NAVIGATION_ENDED), pause: delay(intervalMs) })
  }
}
