import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { putResolve, rethrowInterrupt } from 'app/core/tasks'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.messaging')

/**
 * Returns the delay before the next try, in milliseconds. Only the first few retries come quickly.
 */
export const getPause = (failures: number) => (failures > 0 && failures <= 5 ? 5000 : 60_000)

/** Returns false if the action fails. A failing chat doesn't affect the logs. */
export function* attempt(action: AsyncAction) {
  try {
    yield* putResolve(action)
    return true
  } catch (error) {
    rethrowInterrupt(error)
    logger.debug(`the chat has failed, error=${describeError(error)}`)
    return false
  }
}
