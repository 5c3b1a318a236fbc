import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  type TripWorkflow,
  TripWorkflowConfig,
  type TripWorkflowEvent,
} from 'app/models/ModelRegistry'
import type { BackendTripWorkflowConfig } from 'app/models/tripWorkflow/TripWorkflowConfig'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { ConfigAccepted, ConfigRejected } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import { validateRequestedConfig } from 'app/models/tripWorkflow/validateRequestedConfig'
import type { AsyncAction, State } from 'app/types'
import { buildTripWorkflowEvent } from './buildTripWorkflowEvent'
import { postTripEvent } from './postTripEvent'
import { updateActiveTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')

/**
 * Accepts or rejects the plan that the office requests. All events of the trip must be sent
 * already. Returns false if the trip has changed elsewhere in the meantime. The plan then has to be
 * checked against the new state.
 */
export const handleRequestedConfig =
  (workflow: TripWorkflow, requested: BackendTripWorkflowConfig): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const event = answer(workflow, requested, getState())
    if (!(await dispatch(postTripEvent(workflow, event)))) return false
    await dispatch(
      updateActiveTripWorkflow(updater => {
        const { id, remoteEventHash } = updater.workflow ?? {}
        // Events that the driver has recorded in the meantime follow the answer.
        if (id === workflow.id && remoteEventHash === event.parentHash)
          updater.mergeWithRemoteEvents([event], event.hash)
      }),
    )
    return true
  }

function answer(
  workflow: TripWorkflow,
  requested: BackendTripWorkflowConfig,
  state: State,
): TripWorkflowEvent {
  const { version } = requested
  // If the plan can't be read, only its version is known.
  let config = new TripWorkflowConfig({ version })
  try {
    config = TripWorkflowConfig.fromBackend(requested)
    const acceptance = buildTripWorkflowEvent(workflow, state, {
      type: TripWorkflowEventTypes.CONFIG_ACCEPTED,
      configVersion: version,
      properties: new ConfigAccepted({ sourceVersion: workflow.config.version, config }),
    })
    validateRequestedConfig(workflow, acceptance)
    logger.info(`accepting config version=${version}`)
    return acceptance
  } catch (error) {
    logger.info(`rejecting config version=${version}, error=${describeError(error)}`)
    const reason = `[system-message] ${toError(error).message}`
    return buildTripWorkflowEvent(workflow, state, {
      type: TripWorkflowEventTypes.CONFIG_REJECTED,
      properties: new ConfigRejected({ config, reason }),
    })
  }
}
