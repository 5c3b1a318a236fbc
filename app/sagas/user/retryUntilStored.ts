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
 * Works like `putResolve`, for records that must reach the database. If the phone's storage is
 * full, notifies the driver and retries, so that records are stored in order once there is room.
 * Returns undefined after any other error, because a retry would fail, too.
 */
export function* retryUntilStored<T>(action: AsyncAction<T>): Generator<unknown, T | undefined> {
  const { NotRecorded } = NotificationTypes
  let hasFailed = false
  try {
    while (true) {
      try {
        // A logout lets this attempt finish, so that nothing is recorded twice.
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
