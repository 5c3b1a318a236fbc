import { retrySync } from 'app/actions/sync'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, rethrowInterrupt } from 'app/core/tasks'
import { BackendError, concernsEverything } from 'app/models/BackendError'
import { giveWay } from './turns'

const logger = getLogger('app.sagas.user.sync.resources')

const PING_TIMEOUT_MS = 5000

/**
 * For one of a resource's items: when it is refused or makes no sense the others go on, and the
 * resource is exchanged again in a later run. Only what would fail them all ends the run.
 */
export function* attempt(
  resource: string,
  purpose: string,
  step: () => Generator<unknown, unknown>,
) {
  yield* call(giveWay, resource)
  try {
    yield* call(step)
  } catch (error) {
    rethrowInterrupt(error)
    if (concernsEverything(error)) throw error
    const level = error instanceof BackendError ? 'WARN' : 'ERROR'
    logger.log(level, `failed to ${purpose}, error=${describeError(error)}`)
    yield* put(retrySync([resource], 'failed'))
  }
}

/**
 * Whether the resources that are left would fail too. A back-end that never answers one request may
 * well answer the others, and what the driver has recorded must get out.
 */
export function* endsRun(error: unknown) {
  if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) {
    return concernsEverything(error)
  }
  const { backend } = yield* getServices()
  try {
    yield* call(() => backend.ping(PING_TIMEOUT_MS))
    return false
  } catch (failure) {
    rethrowInterrupt(failure)
    return true
  }
}
