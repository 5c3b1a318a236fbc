import { needsSync, retryAtNextSync } from 'app/actions/sync'
import { giveUpWorkflow, markWorkflowSynced } from 'app/actions/tripWorkflow/syncedWorkflow'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { attempt } from './attempt'

const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Sends what was recorded on the trip, and without one. */
export function* uploadTripWorkflowEvents() {
  const { getState } = yield* getServices()
  const { carrier, tripWorkflow } = getState()
  if (!carrier?.isTripWorkflowEnabled) return
  const { activeWorkflow, defaultWorkflow } = tripWorkflow
  for (const workflow of new Set([defaultWorkflow, activeWorkflow])) {
    if (!workflow?.hasUnsentEvents) continue
    const purpose = `upload the events of workflow=${workflow.id}`
    yield* call(attempt, UPLOAD_TRIP_WORKFLOW_EVENTS, purpose, function* () {
      const isSent = yield* call(uploadWorkflowEvents, workflow)
      // Should the download bring no reason for the refusal, the next run tries again.
      if (!isSent) yield* put(retryAtNextSync([UPLOAD_TRIP_WORKFLOW_EVENTS]))
      // The next trip may have waited for the end of this one.
      const { activeWorkflow, defaultWorkflow } = getState().tripWorkflow
      const hasEnded = ![activeWorkflow, defaultWorkflow].some(kept => kept?.id === workflow.id)
      if (!isSent || hasEnded) yield* put(needsSync([DOWNLOAD_TRIP_WORKFLOWS]))
    })
  }
}

/** Gives false when the trip has gone on elsewhere: what happened there must be taken in first. */
export function* uploadWorkflowEvents(workflow: TripWorkflow) {
  const { backend, getState } = yield* getServices()
  const { id, localEventHash, remoteEventHash, remoteId, state } = workflow
  const events = state?.getEvents(localEventHash, remoteEventHash) ?? []
  assert(
    events.length > 0,
    `workflow=${id} has remoteHash=${remoteEventHash} and localHash=${localEventHash} but found 0 events`,
  )
  const data = events.map(event => event.toBackend())
  try {
    yield* call(() =>
      backend.saveTripWorkflowEvents(getAccessToken(getState()), remoteId!, localEventHash, data),
    )
  } catch (error) {
    const { NodeNotFound, StaleOperation } = BackendError
    if (!BackendError.matchesCode(error, NodeNotFound, StaleOperation)) throw error
    if (BackendError.matchesCode(error, NodeNotFound)) yield* putResolve(giveUpWorkflow(workflow))
    else logger.info(`caught stale event upload for workflow=${id}`)
    return BackendError.matchesCode(error, NodeNotFound)
  }
  yield* putResolve(markWorkflowSynced(workflow))
  return true
}
