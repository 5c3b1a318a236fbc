import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { putResolve, rethrowInterrupt } from 'app/core/tasks'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.messaging')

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
