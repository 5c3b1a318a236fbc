import { getLogger } from 'app/core/logging'
import { listUnsentPhotos, withPhotoId } from 'app/models/forms/formPhotos'
import type { TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import type { BackendTripWorkflow } from 'app/models/tripWorkflow/TripWorkflow'
import { TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { endPhotos } from './endPhotos'
import { returnFormsOf } from './returnForm'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'
import { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')

/** Adds what has happened elsewhere since the last event that the backend was known to have. */
export const mergeWorkflowChanges = (asked: TripWorkflow, changes: BackendTripWorkflow) =>
  updateWorkflow(
    asked,
    updater => {
      updater.mergeWithRemoteEvents(changes.events, changes.headEventHash)
      if (changes.status === TripWorkflowStatus.Canceled) updater.setStatusCanceled()
    },
    changes.events,
  )

/**
 * Notes that the backend has the events up to the one that was the latest when `sent` was uploaded.
 */
export const markWorkflowSynced = (sent: TripWorkflow) =>
  updateWorkflow(
    sent,
    updater => updater.updateRemoteEventHash(sent.localEventHash!),
    sent.unsentEvents,
  )

/** Notes that the backend has the photo, so that it isn't sent again after a restart. */
export const notePhotoId = (workflow: TripWorkflow, path: string, id: string) =>
  updateWorkflow(workflow, updater => {
    const { unsentEvents } = updater.workflow!
    const event = unsentEvents.find(each => listUnsentPhotos(each).includes(path))
    if (event) updater.changeEvent(withPhotoId(event, path, id))
  })

/**
 * Gives up a workflow that is no longer the driver's. The backend doesn't accept its events
 * anymore, and the next trip must be able to start.
 */
export const giveUpWorkflow = (lost: TripWorkflow) =>
  updateWorkflow(lost, async updater => {
    logger.warn(`workflow=${lost.id} remoteId=${lost.remoteId} is no longer the driver's`)
    const { localEventHash, unsentEvents } = updater.workflow!
    await returnFormsOf(unsentEvents, updater)
    updater.setStatusCanceled()
    if (localEventHash) updater.updateRemoteEventHash(localEventHash)
  })

/** Updates the workflow, unless another one has taken its place. For `arrived`, see `endPhotos`. */
const updateWorkflow = (
  { id, isDefault }: TripWorkflow,
  update: (updater: TripWorkflowUpdater) => unknown,
  arrived: readonly TripWorkflowEvent[] = [],
) =>
  (isDefault ? updateDefaultTripWorkflow : updateActiveTripWorkflow)(async updater => {
    if (updater.workflow?.id !== id) return
    const { unsentEvents } = updater.workflow
    await update(updater)
    const left = new Set(updater.workflow.unsentEvents.map(({ hash }) => hash))
    const ended = unsentEvents.filter(({ hash }) => !left.has(hash))
    await endPhotos(ended, arrived, updater)
  })
