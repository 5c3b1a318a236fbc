import { handleRequestedConfig } from 'app/actions/tripWorkflow/handleRequestedConfig'
import {
  giveUpWorkflow,
  markWorkflowSynced,
  mergeWorkflowChanges,
} from 'app/actions/tripWorkflow/syncedWorkflow'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { BackendTripWorkflow } from 'app/models/trips/TripWorkflow'
import { TripWorkflowStatus } from 'app/models/trips/tripWorkflowConstants'
import { getAccessToken } from 'app/reducers/user'

const logger = getLogger('app.sagas.user.sync.resources')

// Office and co-driver write on a trip too. What is sent must follow their last event: else it is
// refused, and sent once more when that event is here.

/** Takes in what has happened elsewhere, and answers the plan that the office asks for. */
export function* syncTripWorkflow(id: number) {
  const isDone = (yield* call(followWorkflow, id)) || (yield* call(followWorkflow, id))
  if (!isDone) throw new BackendError(BackendError.StaleOperation)
}

/** Sends the events that the back-end doesn't have yet. */
export function* uploadWorkflowEvents(id: number) {
  if (yield* call(sendEvents, id)) return
  yield* call(syncTripWorkflow, id)
  if (!(yield* call(sendEvents, id))) throw new BackendError(BackendError.StaleOperation)
}

/** Gives false when an event was refused as stale. */
function* followWorkflow(id: number) {
  const workflow = yield* call(findWorkflow, id)
  const changes = workflow && (yield* call(fetchChanges, workflow))
  if (!changes) return true
  const { requested_config: requested, ...others } = changes
  yield* putResolve(mergeWorkflowChanges(workflow, BackendTripWorkflow.fromBackend(others)))
  if (!requested) return true

  const { version } = requested
  if (workflow.isDefault) {
    logger.warn(`ignoring requested config version=${version} for default workflow=${id}`)
    return true
  }
  // The answer depends on where the driver is, which the office has to know too.
  if (!(yield* call(sendEvents, id))) return false
  const sent = yield* call(findWorkflow, id)
  if (sent?.status !== TripWorkflowStatus.Active) {
    logger.info(`workflow=${id} is no longer active, cannot handle requested config`)
    return true
  }
  // The driver has gone on meanwhile.
  if (sent.hasUnsentEvents) return false
  return yield* putResolve(handleRequestedConfig(sent, requested))
}

/** Null when the workflow is no longer the driver's. */
function* fetchChanges(workflow: TripWorkflow) {
  const { backend, getState } = yield* getServices()
  const { hasUnsentEvents, isDefault, remoteEventHash, remoteId } = workflow
  // The events of a default workflow only tell which of those here have arrived.
  const options = { includeEvents: !isDefault || hasUnsentEvents }
  const accessToken = getAccessToken(getState())
  try {
    return yield* call(() =>
      backend.getTripWorkflowChangesById(accessToken, remoteId!, remoteEventHash, options),
    )
  } catch (error) {
    yield* call(giveUpIfLost, workflow, error)
    return null
  }
}

/** Gives false when they were refused as stale. */
function* sendEvents(id: number) {
  const { backend, getState } = yield* getServices()
  const workflow = yield* call(findWorkflow, id)
  if (!workflow?.hasUnsentEvents) return true
  const { localEventHash, remoteEventHash, remoteId, unsentEvents: events } = workflow
  assert(
    events.length > 0,
    `workflow=${id} has remoteHash=${remoteEventHash} and localHash=${localEventHash} but found 0 events`,
  )
  const data = events.map(event => event.toBackend())
  const accessToken = getAccessToken(getState())
  try {
    yield* call(() => backend.saveTripWorkflowEvents(accessToken, remoteId!, localEventHash, data))
  } catch (error) {
    if (BackendError.matchesCode(error, BackendError.StaleOperation)) {
      logger.info(`caught stale event upload for workflow=${id}`)
      return false
    }
    yield* call(giveUpIfLost, workflow, error)
    return true
  }
  yield* putResolve(markWorkflowSynced(workflow))
  return true
}

/** A trip that is cancelled or no longer the driver's must not keep the next one from beginning. */
function* giveUpIfLost(workflow: TripWorkflow, error: unknown) {
  rethrowInterrupt(error)
  const { InsufficientPermissions, InvalidRequest, NodeNotFound, ValidationError } = BackendError
  const isRefused = BackendError.matchesCode(
    error,
    InsufficientPermissions,
    InvalidRequest,
    ValidationError,
  )
  const isLost =
    BackendError.matchesCode(error, NodeNotFound) ||
    (isRefused && (yield* call(isCanceled, workflow)))
  if (!isLost) throw error
  yield* putResolve(giveUpWorkflow(workflow))
}

/** The phone may not know it yet, or call the trip completed. */
function* isCanceled(workflow: TripWorkflow) {
  const { Canceled } = TripWorkflowStatus
  const { id, remoteEventHash, remoteId, status } = workflow
  if (status === Canceled) return true
  const { backend, getState } = yield* getServices()
  let isGone = false
  try {
    const { requested_config: _, ...changes } = yield* call(() =>
      backend.getTripWorkflowChangesById(getAccessToken(getState()), remoteId!, remoteEventHash),
    )
    isGone = changes.status === Canceled
    // An event whose answer got lost has arrived before that.
    if (isGone)
      yield* putResolve(mergeWorkflowChanges(workflow, BackendTripWorkflow.fromBackend(changes)))
  } catch (error) {
    rethrowInterrupt(error)
    logger.warn(`cannot ask what became of workflow=${id}, error=${describeError(error)}`)
  }
  return isGone
}

function* findWorkflow(id: number) {
  const { getState } = yield* getServices()
  const { activeWorkflow, defaultWorkflow } = getState().tripWorkflow
  return [activeWorkflow, defaultWorkflow].find(workflow => workflow?.id === id)
}
