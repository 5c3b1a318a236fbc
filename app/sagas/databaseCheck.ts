import { checkIntegrity } from 'app/core/database'
import { call, delay, getServices } from 'app/core/tasks'

/**
 * How long the check waits. By then, a driver who opened the app to change the duty status is done.
 */
const quietMs = 60_000

/**
 * Returns the task that looks for damage in the database once the app has been running for a while.
 */
export function* databaseCheckSaga() {
  return function* checkDatabase() {
    yield* delay(quietMs)
    const { db } = yield* getServices()
    yield* call(() => checkIntegrity(db))
  }
}
