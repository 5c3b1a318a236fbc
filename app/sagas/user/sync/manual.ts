import { CANCEL_SYNC, manualSyncRoutine, needsSync, SyncCanceled } from 'app/actions/sync'
import { getLogger } from 'app/core/logging'
import { takeEveryRoutine } from 'app/core/store'
import { getServices, put, race, take } from 'app/core/tasks'
import { runSync } from './resources'

const logger = getLogger('app.sagas.user.sync.manual')

/** Syncs on request, both before and after a driver is logged in. */
export function* manualSyncTask() {
  yield* takeEveryRoutine(manualSyncRoutine, options => unlessCanceled(syncManually(options)))
}

/** Stops the work if the driver cancels it, so that a late response changes nothing. */
export function* unlessCanceled(work: Generator<unknown, unknown>) {
  const { cancelled } = yield* race({ work, cancelled: take(CANCEL_SYNC) })
  if (cancelled) throw new SyncCanceled()
}

export function* syncManually({ resources, ...options }: Parameters<typeof manualSyncRoutine>[0]) {
  const { getState } = yield* getServices()
  yield* put(needsSync(resources))
  yield* runSync(options)
  logger.trace('completing manual sync')
  const { lastSyncError } = getState().sync
  if (lastSyncError) throw lastSyncError
}
