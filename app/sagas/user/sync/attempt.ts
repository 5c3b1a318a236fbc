import { retrySync } from 'app/actions/sync'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, rethrowInterrupt } from 'app/core/tasks'
import { affectsAllRequests, BackendError } from 'app/models/BackendError'
import { yieldToWaiters } from './turns'

const logger = getLogger('app.sagas.user.sync.resources')

const PING_TIMEOUT_MS = 5000

/**
 * Syncs one item of a resource. If it is refused or invalid, the other items continue, and the
 * resource is synced again in a later run. Only an error that affects all of them ends the run.
 */
export function* attempt(
  resource: string,
  purpose: string,
  step: () => Generator<unknown, unknown>,
) {
  yield* yieldToWaiters(resource)
  try {
    yield* step()
  } catch (error) {
    rethrowInterrupt(error)
    if (affectsAllRequests(error)) throw error
    const level = error instanceof BackendError ? 'WARN' : 'ERROR'
    logger.log(level, `failed to ${purpose}, error=${describeError(error)}`)
    yield* put(retrySync([resource], 'failed'))
  }
}

/**
 * Returns true if the remaining resources would fail, too. A backend that doesn't answer one
 * request may still answer the others, and the driver's records have to be uploaded.
 */
export function* endsRun(error: unknown) {
  if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) {
    return affectsAllRequests(error)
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
