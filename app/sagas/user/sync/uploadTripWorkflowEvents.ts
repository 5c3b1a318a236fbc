import { needsSync } from 'app/actions/sync'
import { getServices, put, rethrowInterrupt } from 'app/core/tasks'
import { SyncResources } from 'app/models/syncResources'
import { attempt, endsRun } from './attempt'
import { uploadWorkflowEvents } from './syncTripWorkflow'

const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

/** Uploads the events of the trip, and of tasks outside a trip. */
export function* uploadTripWorkflowEvents() {
  const { getState } = yield* getServices()
  if (!getState().carrier?.isTripWorkflowEnabled) return
  const getIds = () => {
    const { activeWorkflow, defaultWorkflow } = getState().tripWorkflow
    return new Set([defaultWorkflow, activeWorkflow].flatMap(workflow => workflow?.id ?? []))
  }
  const ids = getIds()
  let failure: unknown
  for (const id of ids) {
    try {
      yield* attempt(UPLOAD_TRIP_WORKFLOW_EVENTS, `upload the events of workflow=${id}`, () =>
        uploadWorkflowEvents(id),
      )
    } catch (error) {
      rethrowInterrupt(error)
      failure = error
      // Perhaps only a photo was too large for this connection.
      if (yield* endsRun(error)) break
    }
  }
  // The next trip may have been waiting for this one to end.
  const idsNow = getIds()
  if ([...ids].some(id => !idsNow.has(id))) yield* put(needsSync([DOWNLOAD_TRIP_WORKFLOWS]))
  if (failure) throw failure
}
