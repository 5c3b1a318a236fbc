import { findUnsentLogChanges, releaseDriverRoutine } from 'app/actions/profile'
import { takeEveryRoutine } from 'app/core/store'
import { call, getServices, putResolve } from 'app/core/tasks'
import { SyncResourcesToUpload } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { syncManually, unlessCanceled } from './sync/manual'

/** Handles the part of a logout that needs the backend. The driver can cancel it. */
export function* releaseDriverTask() {
  yield* takeEveryRoutine(releaseDriverRoutine, () => unlessCanceled(releaseDriver()))
}

function* releaseDriver() {
  const { backend, getState } = yield* getServices()
  yield* syncManually({ resources: Object.values(SyncResourcesToUpload) })
  yield* call(() => backend.unlockDriverFromAppInstall(getAccessToken(getState())))
  // Incomplete logs aren't uploaded, so changes may be left. The driver decides what happens to
  // them.
  const unsent = yield* putResolve(findUnsentLogChanges())
  if (unsent.length > 0) throw new Error(`${unsent.length} changes of the logs were not sent`)
}
