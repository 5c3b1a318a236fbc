import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SyncResources } from 'app/models/syncResources'
import { type BackendTripWorkflow, TripWorkflow } from 'app/models/trips/TripWorkflow'
import { TripWorkflowEventTypes, TripWorkflowStatus } from 'app/models/trips/tripWorkflowConstants'
import { TripStarted } from 'app/models/trips/tripWorkflowEventProperties'
import {
  deleteAllTripWorkflowEvents,
  findTripWorkflowByRemoteId,
  saveTripWorkflow,
} from 'app/services/localStorage/tripWorkflows'
import type { AsyncAction } from 'app/types'
import { readTripEvents } from './loadTrips'
import { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')

/** Takes over a trip that was started elsewhere, or the tasks that the driver has without one. */
export const startTripWorkflowFromBackend =
  (remote: BackendTripWorkflow, { forDefault = false } = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    const update = forDefault ? updateDefaultTripWorkflow : updateActiveTripWorkflow
    await dispatch(
      update(async updater => {
        const { tx, workflow } = updater
        if (workflow && workflow.isDefault === forDefault) {
          logger.info(
            `not starting workflow=${remote.remoteId}, since workflow=${workflow.remoteId} has started meanwhile`,
          )
          const { DOWNLOAD_TRIP_WORKFLOWS } = SyncResources
          if (workflow.remoteId === remote.remoteId)
            updater.addSuccessAction(needsSync([DOWNLOAD_TRIP_WORKFLOWS]))
          return
        }
        const { id: carrierId } = getState().carrier!
        const trip = TripWorkflow.fromBackend(remote).clone({ carrierId, isDefault: forDefault })
        updater.workflow = await tx.dispatch(takeUp(trip, remote))
        updater.mergeWithRemoteEvents(remote.events, remote.headEventHash)
        if (forDefault && remote.status === TripWorkflowStatus.Accepted) {
          updater.addTripEvent({
            type: TripWorkflowEventTypes.TRIP_STARTED,
            properties: new TripStarted({ config: trip.config }),
          })
        }
      }),
    )
  }

/** Gives the trip with what this phone has of it, so that the back-end's events can follow. */
function takeUp(
  trip: TripWorkflow,
  { events }: BackendTripWorkflow,
): StorageOperation<TripWorkflow> {
  return async tx => {
    const stored = await tx.dispatch(findTripWorkflowByRemoteId(trip.carrierId!, trip.remoteId!))
    const { localEventHash, remoteEventHash } = stored ?? trip.clone({ remoteEventHash: null })
    // What was given up with the trip, or recorded on it before, still has to be sent.
    const isSent = events.some(({ hash }) => hash === localEventHash)
    const sentHash = isSent ? localEventHash : null
    const heads = { localEventHash, remoteEventHash: trip.isDefault ? remoteEventHash : sentHash }
    const saved = await tx.dispatch(saveTripWorkflow(trip.clone({ ...heads, id: stored?.id })))
    try {
      return await tx.dispatch(readTripEvents(saved))
    } catch (error) {
      logger.error(`workflow=${saved.id} loses its damaged events, error=${describeError(error)}`)
      await tx.dispatch(deleteAllTripWorkflowEvents(saved.id!))
      return saved.clone({ localEventHash: null, remoteEventHash: null })
    }
  }
}
