import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Does something without which the driver's logs still reach the back-end, and must therefore not
 * hold them up. Only a failure that they would meet as well ends the run.
 */
export function* attempt(purpose: string, step: () => Generator<unknown, unknown>) {
  try {
    yield* call(step)
  } catch (error) {
    rethrowInterrupt(error)
    const { ConnectionFailed, DriverLockError, InvalidClientCredentials } = BackendError
    const concernsAll = [ConnectionFailed, DriverLockError, InvalidClientCredentials]
    if (BackendError.matchesCode(error, ...concernsAll)) throw error
    const level = error instanceof BackendError ? 'WARN' : 'ERROR'
    logger.log(level, `failed to ${purpose}, error=${describeError(error)}`)
  }
}
