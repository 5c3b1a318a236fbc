import { SET_FATAL_ERROR } from 'app/actions/app/types'
import { USER_DID_LOGOUT } from 'app/actions/profile/types'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, rethrowInterrupt, take } from 'app/core/tasks'

const logger = getLogger('app.sagas.user.mapping')

/** Stops the navigation after the logout, when the driver's other tasks have already ended. */
export function* stopMappingOnLogout() {
  const { getState, mapping } = yield* getServices()
  const { type } = yield* take([USER_DID_LOGOUT, SET_FATAL_ERROR])
  // After a failed logout, the driver is still logged in. The tasks start again and need the
  // navigation.
  const isStillWanted = type === USER_DID_LOGOUT && getState().user?.isLoggedIn
  if (!mapping.isReady || isStillWanted) return
  logger.debug('now calling mapping.stop()')
  try {
    yield* call(() => mapping.stop())
  } catch (error) {
    rethrowInterrupt(error)
    logger.error(`the navigation doesn't stop: ${describeError(error)}`)
  }
}
