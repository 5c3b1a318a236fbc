import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { TripWorkflowState } from 'app/models/tripWorkflow/TripWorkflowState'
import { updateWorkflowProgress } from 'app/models/tripWorkflow/tripProgress'
import {
  getTripWorkflowEvents,
  getTripWorkflowsForUser,
} from 'app/services/localStorage/tripWorkflows'
import type { AsyncAction } from 'app/types'
import { SET_ACTIVE_WORKFLOW, SET_DEFAULT_WORKFLOW, SET_TRIPS } from './types'

const logger = getLogger('app.actions.tripWorkflow')

/** Loads the driver's trips into the store. */
export const loadTrips =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'user missing')
    await db.dispatch(readTrips(user.id!), {
      // This runs before the next transaction, which starts from the trips in the store.
      onSuccess: async ({ trips, activeWorkflow, defaultWorkflow }) => {
        dispatch(setTripQueue(trips))
        dispatch({ type: SET_ACTIVE_WORKFLOW, workflow: activeWorkflow })
        dispatch({ type: SET_DEFAULT_WORKFLOW, workflow: defaultWorkflow })
      },
    })
  }

/** Sets the trips that are waiting for the driver, in the order of their planned starts. */
export const setTripQueue = (trips: readonly TripWorkflow[]) => ({ type: SET_TRIPS, trips })

interface DriverTrips {
  trips: TripWorkflow[]
  activeWorkflow: TripWorkflow | null
  defaultWorkflow: TripWorkflow | null
}

function readTrips(userId: number): StorageOperation<DriverTrips> {
  return async tx => {
    const found: DriverTrips = { trips: [], activeWorkflow: null, defaultWorkflow: null }
    for (const workflow of await tx.dispatch(getTripWorkflowsForUser(userId))) {
      // One invalid trip must not keep the driver from opening the logs.
      try {
        if (workflow.isDefault || workflow.isInProgress) {
          const slot = workflow.isDefault ? 'defaultWorkflow' : 'activeWorkflow'
          assert(!found[slot], `expecting only one ${slot}`)
          found[slot] = await tx.dispatch(resume(workflow))
        } else {
          found.trips.push(updateWorkflowProgress(workflow))
        }
      } catch (error) {
        logger.error(`leaving out workflow=${workflow.id}, error=${describeError(error)}`)
      }
    }
    return found
  }
}

/** Restores the state of a workflow in progress from its stored events. */
function resume(workflow: TripWorkflow): StorageOperation<TripWorkflow> {
  return async tx => {
    const { id, isDefault, remoteId, localEventHash, remoteEventHash } = workflow
    const isNew = isDefault && !remoteEventHash
    assert(localEventHash || isNew, 'its last event is unknown')
    const state = TripWorkflowState.empty.addEvents(await tx.dispatch(getTripWorkflowEvents(id!)))
    // This throws if an event is damaged, because none of them could be sent then. The workflow is
    // later downloaded again.
    state.getEvents(localEventHash, remoteEventHash)
    logger.info(
      `resuming workflow=${id} remoteId=${remoteId} localEventHash=${localEventHash} remoteEventHash=${remoteEventHash}`,
    )
    return updateWorkflowProgress(
      workflow.withState(isDefault ? state : state.checkout(localEventHash!)),
    )
  }
}
