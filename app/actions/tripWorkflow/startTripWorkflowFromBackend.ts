/*
 * Replaces what the phone has stored of a trip with the backend's copy, without losing events that
 * were never sent. Inside one update, the trip is saved, its old events are taken out of storage,
 * the backend's events are merged in, and the unsent ones are added again on top. An event that
 * can't be added goes back to the driver as a message if it holds a form with answers.
 */
import { needsSync } from 'app/actions/sync'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SyncResources } from 'app/models/syncResources'
import { type BackendTripWorkflow, TripWorkflow } from 'app/models/tripWorkflow/TripWorkflow'
import type { TripWorkflowEvent } from 'app/models/tripWorkflow/TripWorkflowEvent'
import {
  TripWorkflowEventTypes,
  TripWorkflowStatus,
} from 'app/models/tripWorkflow/tripWorkflowConstants'
import { TripStarted } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import {
  deleteAllTripWorkflowEvents,
  findTripWorkflowByRemoteId,
  getTripWorkflowEvents,
  saveTripWorkflow,
} from 'app/services/localStorage/tripWorkflows'
import type { AsyncAction } from 'app/types'
import { endPhotos } from './endPhotos'
import { returnFormsOf } from './returnForm'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'
import { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')

/** Takes over a trip that was started elsewhere, or the workflow for tasks without a trip. */
export const startTripWorkflowFromBackend =
  (remote: BackendTripWorkflow, { forDefault = false } = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    const update = forDefault ? updateDefaultTripWorkflow : updateActiveTripWorkflow
    await dispatch(
      update(async updater => {
        const { tx, workflow } = updater
        // A workflow may have started since the caller decided to take this one over. It is kept,
        // and if it is the same trip, a new download is requested to fetch what `remote` would
        // have brought.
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
        const trip = TripWorkflow.fromBackend(remote).clone({
          carrierId,
          isDefault: forDefault,
          remoteEventHash: null,
        })
        const stored = await tx.dispatch(findTripWorkflowByRemoteId(carrierId!, trip.remoteId!))
        // Reusing the stored id keeps the trip in its row. Without a stored trip, the id is
        // undefined.
        updater.workflow = await tx.dispatch(saveTripWorkflow(trip.clone({ id: stored?.id })))
        // Has to come before the merge, because it deletes all events stored for this trip.
        const unsent = stored ? await tx.dispatch(takeUnsentEvents(stored.id!, remote)) : []
        updater.mergeWithRemoteEvents(remote.events, remote.headEventHash)
        // The default workflow has no driver who starts it, so its start is recorded here while
        // the backend still has it as accepted.
        if (forDefault && remote.status === TripWorkflowStatus.Accepted) {
          updater.addTripEvent({
            type: TripWorkflowEventTypes.TRIP_STARTED,
            properties: new TripStarted({ config: trip.config }),
          })
        }
        // One at a time and in order, because each event takes the one before it as its parent.
        for (const event of unsent) await addAgain(event, updater)
      }),
    )
  }

/**
 * Deletes the trip's stored events. Returns those that the backend doesn't have, in their order.
 */
function takeUnsentEvents(
  workflowId: number,
  { events, headEventHash }: BackendTripWorkflow,
): StorageOperation<TripWorkflowEvent[]> {
  return async tx => {
    const stored = await tx.dispatch(getTripWorkflowEvents(workflowId).orderBy('id'))
    await tx.dispatch(deleteAllTripWorkflowEvents(workflowId))
    const known = new Set(events.map(({ hash }) => hash))
    // With stored events A, B, C, D and B as the backend's head, the index is 1 and the count 2,
    // which leaves C and D. If the head isn't stored, -1 becomes 0 and all four go on to the
    // filter.
    const sentCount = stored.findIndex(({ hash }) => hash === headEventHash) + 1
    const { MERGE_EVENTS, TRIP_STARTED } = TripWorkflowEventTypes
    // Starts and merges are dropped because they belong to the old history, which the backend's
    // events replace.
    return stored
      .slice(sentCount)
      .filter(
        ({ hash, type }) => !known.has(hash) && type !== TRIP_STARTED && type !== MERGE_EVENTS,
      )
  }
}

/** Adds an event again, after the latest one. The events that it followed before may be damaged. */
async function addAgain(event: TripWorkflowEvent, updater: TripWorkflowUpdater) {
  const { localEventHash: parentHash } = updater.workflow!
  try {
    // The old id belongs to a deleted row, and the old parent and merge hashes may point to events
    // that are gone.
    updater.addTripEvent(event.clone({ id: null, parentHash, mergeHash: null }))
  } catch (error) {
    // A failure costs only this event: the error isn't rethrown, so the loop goes on with the next
    // one.
    logger.error(`event=${event.hash} type=${event.type} is lost, error=${describeError(error)}`)
    await returnFormsOf([event], updater)
    await endPhotos([event], [], updater)
  }
}
