import { handleRequestedConfig } from 'app/actions/tripWorkflow/handleRequestedConfig'
import { giveUpWorkflow, mergeWorkflowChanges } from 'app/actions/tripWorkflow/syncedWorkflow'
import { getLogger } from 'app/core/logging'
import { call, getServices, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { type TripWorkflow, TripWorkflowConfig } from 'app/models/ModelRegistry'
import { BackendTripWorkflow } from 'app/models/trips/TripWorkflow'
import { TripWorkflowStatus } from 'app/models/trips/tripWorkflowConstants'
import { getAccessToken } from 'app/reducers/user'
import { uploadWorkflowEvents } from './uploadTripWorkflowEvents'

const logger = getLogger('app.sagas.user.sync.resources')

/** Takes in what has happened elsewhere, and answers the plan that the office asks for. */
export function* syncTripWorkflow(workflow: TripWorkflow) {
  // The office or another driver may be faster with an event; then the answer may be another one.
  const isDone = (yield* call(followWorkflow, workflow)) || (yield* call(followWorkflow, workflow))
  if (!isDone) throw new BackendError(BackendError.StaleOperation)
}

/** Gives false when something that was to be sent doesn't follow what has happened there by now. */
function* followWorkflow({ id }: TripWorkflow) {
  const { getState } = yield* getServices()
  const find = () => {
    const { activeWorkflow, defaultWorkflow } = getState().tripWorkflow
    return [activeWorkflow, defaultWorkflow].find(workflow => workflow?.id === id)
  }
  const asked = find()
  const changes = asked && (yield* call(fetchChanges, asked))
  if (!changes) return true
  const { requested_config: requested, ...others } = changes
  yield* putResolve(mergeWorkflowChanges(asked, BackendTripWorkflow.fromBackend(others)))
  if (!requested) return true

  const { version } = requested
  const merged = find()
  if (merged?.status !== TripWorkflowStatus.Active || merged.isDefault) {
    logger.warn(`workflow=${id} can't have another plan, ignoring config version=${version}`)
    return true
  }
  if (merged.hasUnsentEvents) {
    logger.info(`uploading pending events before config version=${version} is handled`)
    if (!(yield* call(uploadWorkflowEvents, merged))) return false
  }
  const sent = find()
  // The driver may have gone on meanwhile.
  if (!sent || sent.hasUnsentEvents) return !sent
  return yield* putResolve(handleRequestedConfig(sent, TripWorkflowConfig.fromBackend(requested)))
}

/** Null when the workflow is no longer the driver's. */
function* fetchChanges(workflow: TripWorkflow) {
  const { backend, getState } = yield* getServices()
  const { hasUnsentEvents, isDefault, remoteEventHash, remoteId } = workflow
  // The events of a default workflow only tell which of those here were sent.
  const options = { includeEvents: !isDefault || hasUnsentEvents }
  const accessToken = getAccessToken(getState())
  try {
    return yield* call(() =>
      backend.getTripWorkflowChangesById(accessToken, remoteId!, remoteEventHash, options),
    )
  } catch (error) {
    rethrowInterrupt(error)
    if (!BackendError.matchesCode(error, BackendError.NodeNotFound)) throw error
    yield* putResolve(giveUpWorkflow(workflow))
    return null
  }
}
