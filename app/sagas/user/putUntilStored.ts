import {
  addToastNotificationOfType,
  clearToastNotificationsOfType,
} from 'app/actions/notifications'
import { StatementError } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { delay, put, putResolve, rethrowInterrupt, shield } from 'app/core/tasks'
import { NotificationTypes } from 'app/models/notifications'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.putUntilStored')

const retryMs = 10_000

/**
 * `putResolve` for what must get into the database. On a full phone it tells the driver and goes on
 * trying, so that the records come in their order once there is room. What fails for another reason
 * would always fail, and gives undefined.
 */
export function* putUntilStored<T>(action: AsyncAction<T>): Generator<unknown, T | undefined> {
  const { NotRecorded } = NotificationTypes
  let hasFailed = false
  try {
    while (true) {
      try {
        // A log-out lets it end, so that nobody records the same again.
        return (yield* shield(putResolve, action)) as T
      } catch (error) {
        rethrowInterrupt(error)
        logger.error(`failed to record, error=${describeError(error)}`)
        if (!(error instanceof StatementError)) return undefined
      }
      if (!hasFailed) yield* put(addToastNotificationOfType(NotRecorded))
      hasFailed = true
      yield* delay(retryMs)
    }
  } finally {
    if (hasFailed) yield* put(clearToastNotificationsOfType(NotRecorded))
  }
}
