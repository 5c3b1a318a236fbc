import { retryAtNextSync } from 'app/actions/sync'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, put, rethrowInterrupt } from 'app/core/tasks'
import { BackendError, concernsEverything } from 'app/models/BackendError'

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * For one of a resource's items: when it is refused or makes no sense the others go on, and the
 * resource is exchanged again in the next run. Only what would fail them all ends the run.
 */
export function* attempt(
  resource: string,
  purpose: string,
  step: () => Generator<unknown, unknown>,
) {
  try {
    yield* call(step)
  } catch (error) {
    rethrowInterrupt(error)
    if (concernsEverything(error)) throw error
    const level = error instanceof BackendError ? 'WARN' : 'ERROR'
    logger.log(level, `failed to ${purpose}, error=${describeError(error)}`)
    yield* put(retryAtNextSync([resource]))
  }
}
