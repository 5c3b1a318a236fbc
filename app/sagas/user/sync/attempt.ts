import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * For a step that the upload of the driver's logs does not depend on: when it fails, the run goes
 * on. Only a failure that would stop the logs too, such as a lost network, ends the run.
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
