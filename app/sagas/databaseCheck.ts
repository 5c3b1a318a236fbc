import { checkIntegrity } from 'app/core/database'
import { call, delay, getServices } from 'app/core/tasks'

/** After this time a driver who opened the application to change the duty status has done so. */
const quietMs = 60_000

/** Gives the task that looks for damage in the database once the application is in use. */
export function* databaseCheckSaga() {
  return function* checkDatabase() {
    yield* delay(quietMs)
    const { db } = yield* getServices()
    yield* call(() => checkIntegrity(db))
  }
}
