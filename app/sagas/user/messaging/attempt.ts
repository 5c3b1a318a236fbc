import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { putResolve, rethrowInterrupt } from 'app/core/tasks'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.messaging')

/** In milliseconds: only the first tries after a failure follow each other closely. */
export const getPause = (failures: number) => (failures > 0 && failures <= 5 ? 5000 : 60_000)

/** Gives whether it worked: a chat that fails leaves the log book alone. */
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
