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
 * Accepts or rejects the plan that the office asks for, on a trip whose events are all sent. Gives
 * false when the trip has gone on elsewhere: the plan is to be judged by where it stands then.
 */
export const handleRequestedConfig =
  (workflow: TripWorkflow, requested: BackendTripWorkflowConfig): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const event = answer(workflow, requested, getState())
    if (!(await dispatch(postTripEvent(workflow, event)))) return false
    await dispatch(
      updateActiveTripWorkflow(updater => {
        const { id, remoteEventHash } = updater.workflow ?? {}
        // What the driver has recorded meanwhile follows the answer.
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
  // All that is known of a plan that can't be read.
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
