import { findUnsentLogChanges, releaseDriverRoutine } from 'app/actions/profile'
import { takeEveryRoutine } from 'app/core/store'
import { call, getServices, putResolve } from 'app/core/tasks'
import { SyncResourcesToUpload } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { syncManually, unlessCancelled } from './sync/manual'

/** Does the part of a log-out that needs the back-end, until the driver cancels it. */
export function* releaseDriverTask() {
  yield* takeEveryRoutine(releaseDriverRoutine, () => unlessCancelled(releaseDriver()))
}

function* releaseDriver() {
  const { backend, getState } = yield* getServices()
  yield* call(syncManually, { resources: Object.values(SyncResourcesToUpload) })
  yield* call(() => backend.unlockDriverFromAppInstall(getAccessToken(getState())))
  // The logs of some days may be incomplete here, and stay behind. The driver decides about that.
  const unsent = yield* putResolve(findUnsentLogChanges())
  if (unsent.length > 0) throw new Error(`${unsent.length} changes of the logs were not sent`)
}
