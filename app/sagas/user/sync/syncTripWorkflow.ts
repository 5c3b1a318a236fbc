import { markResourcesSynced, retrySync } from 'app/actions/sync'
import { handleRequestedConfig } from 'app/actions/tripWorkflow/handleRequestedConfig'
import {
  giveUpWorkflow,
  markWorkflowSynced,
  mergeWorkflowChanges,
} from 'app/actions/tripWorkflow/syncedWorkflow'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { BackendError, isLastingRefusal } from 'app/models/BackendError'
import { listUnsentPhotos } from 'app/models/forms/formPhotos'
import type { TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { BackendTripWorkflow } from 'app/models/tripWorkflow/TripWorkflow'
import { TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { getAccessToken } from 'app/reducers/user'
import { PhotoWait, sendPhoto } from './tripPhotos'

const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

// The office and the co-driver also add events to a trip. New events must follow their latest one.
// Otherwise, the backend refuses them, and they are sent again once that event is on the phone.

/**
 * Downloads what has happened on the trip elsewhere, and answers a plan that the office requests.
 */
export function* syncTripWorkflow(id: number, areEventsRefused = false, photos = new PhotoWait()) {
  const isDone =
    (yield* followWorkflow(id, areEventsRefused, photos)) ||
    (yield* followWorkflow(id, areEventsRefused, photos))
  if (!isDone) throw new BackendError(BackendError.StaleOperation)
}

/** Uploads the events that the backend doesn't have yet. */
export function* uploadWorkflowEvents(id: number) {
  const photos = new PhotoWait()
  yield* sendAllEvents(id, photos)
  if (!photos.isPostponed) return
  // Clear the mark even if it was set again, because this run would only wait once more.
  yield* put(markResourcesSynced([UPLOAD_TRIP_WORKFLOW_EVENTS]))
  yield* put(retrySync([UPLOAD_TRIP_WORKFLOW_EVENTS], 'waiting'))
}

function* sendAllEvents(id: number, photos: PhotoWait) {
  if (yield* sendEvents(id, photos)) return
  yield* syncTripWorkflow(id, true, photos)
  if (yield* sendEvents(id, photos)) return
  const workflow = yield* findWorkflow(id)
  if (workflow) yield* giveUpIfOver(workflow, new BackendError(BackendError.StaleOperation))
}

/** Returns false if an event was refused as stale. */
function* followWorkflow(id: number, areEventsRefused: boolean, photos: PhotoWait) {
  const workflow = yield* findWorkflow(id)
  const changes = workflow && (yield* fetchChanges(workflow, areEventsRefused))
  if (!changes) return true
  const { requested_config: requested, ...others } = changes
  yield* putResolve(mergeWorkflowChanges(workflow, BackendTripWorkflow.fromBackend(others)))
  if (!requested || isOver(others)) return true

  const { version } = requested
  if (workflow.isDefault) {
    logger.warn(`ignoring requested config version=${version} for default workflow=${id}`)
    return true
  }
  // The answer depends on where the driver is, so the office has to know that, too.
  if (!(yield* sendEvents(id, photos, true))) return false
  const sent = yield* findWorkflow(id)
  if (sent?.status !== TripWorkflowStatus.Active) {
    logger.info(`workflow=${id} is no longer active, cannot handle requested config`)
    return true
  }
  // The driver has continued in the meantime.
  if (sent.hasUnsentEvents) return false
  return yield* putResolve(handleRequestedConfig(sent, requested))
}

/**
 * Returns null if the workflow is no longer the driver's. If the backend refuses to show the
 * workflow but may still accept its unsent events, the driver keeps it.
 */
function* fetchChanges(workflow: TripWorkflow, areEventsRefused: boolean) {
  const { backend, getState } = yield* getServices()
  const { hasUnsentEvents, isDefault, remoteEventHash, remoteId } = workflow
  // The events of a default workflow are only needed to see which of the phone's events have
  // arrived.
  const options = { includeEvents: !isDefault || hasUnsentEvents }
  const accessToken = getAccessToken(getState())
  try {
    return yield* call(() =>
      backend.getTripWorkflowChangesById(accessToken, remoteId!, remoteEventHash, options),
    )
  } catch (error) {
    rethrowInterrupt(error)
    const isGone =
      BackendError.matchesCode(error, BackendError.NodeNotFound) ||
      (isLastingRefusal(error) &&
        (areEventsRefused || !hasUnsentEvents) &&
        !(yield* isListed(workflow)))
    if (!isGone) throw error
    yield* putResolve(giveUpWorkflow(workflow))
    return null
  }
}

/**
 * Returns false if events were refused as stale. An event is sent after its photos, and later
 * events wait for it. `isNeeded` means that a caller needs all events to be sent now.
 */
function* sendEvents(id: number, photos: PhotoWait, isNeeded = false) {
  while (true) {
    const workflow = yield* findWorkflow(id)
    if (!workflow?.hasUnsentEvents) return true
    const findPhoto = (event: TripWorkflowEvent) =>
      listUnsentPhotos(event).find(path => !photos.givenUp.has(path))
    const ready = cutBefore(workflow, event => findPhoto(event) !== undefined)
    if (ready.hasUnsentEvents) {
      if (!(yield* sendReadyEvents(ready))) return false
      if (ready === workflow) return true
    } else {
      // The driver may fill in another form in the meantime.
      const path = workflow.unsentEvents.map(findPhoto).find(Boolean)!
      if (!(yield* sendPhoto(workflow, path, photos, isNeeded))) return true
    }
  }
}

/** Returns the workflow as it was before the first unsent event that matches. */
function cutBefore(workflow: TripWorkflow, isMeant: (event: TripWorkflowEvent) => boolean) {
  let part = workflow
  while (part.hasUnsentEvents && part.unsentEvents.some(isMeant)) {
    const { parentHash } = part.state!.events.get(part.localEventHash!)!
    part = part.clone({ localEventHash: parentHash })
  }
  return part
}

function* sendReadyEvents(workflow: TripWorkflow) {
  const { backend, getState } = yield* getServices()
  const { id, localEventHash, remoteEventHash, remoteId, unsentEvents: events } = workflow
  assert(
    events.length > 0,
    `workflow=${id} has remoteHash=${remoteEventHash} and localHash=${localEventHash} but found 0 events`,
  )
  const data = events.map(event => event.toBackend())
  const accessToken = getAccessToken(getState())
  try {
    yield* call(() => backend.saveTripWorkflowEvents(accessToken, remoteId!, localEventHash, data))
  } catch (error) {
    rethrowInterrupt(error)
    if (BackendError.matchesCode(error, BackendError.StaleOperation)) {
      logger.info(`caught stale event upload for workflow=${id}`)
      return false
    }
    const isMissing = BackendError.matchesCode(error, BackendError.NodeNotFound)
    if (!isMissing && !isLastingRefusal(error)) {
      // If only the response was lost, it is too late for photos that were left out. A download
      // shows that.
      if (events.some(event => listUnsentPhotos(event).length > 0))
        yield* put(retrySync([DOWNLOAD_TRIP_WORKFLOWS], 'waiting'))
      throw error
    }
    yield* giveUpIfOver(workflow, error)
    return true
  }
  yield* putResolve(markWorkflowSynced(workflow))
  return true
}

/**
 * Gives up a trip that is over on the backend. It accepts no more events, and must not keep the
 * next trip from starting.
 */
function* giveUpIfOver(workflow: TripWorkflow, refusal: unknown) {
  const changes = yield* fetchChanges(workflow, true)
  if (!changes) return
  const { requested_config: _, ...others } = changes
  if (!isOver(others)) throw refusal
  // Merge first, because events whose response was lost have already arrived.
  yield* putResolve(mergeWorkflowChanges(workflow, BackendTripWorkflow.fromBackend(others)))
  yield* putResolve(giveUpWorkflow(workflow))
}

const isOver = ({ status }: { status: string }) =>
  status === TripWorkflowStatus.Canceled || status === TripWorkflowStatus.Completed

/**
 * Returns true if the driver still has the trip, even if the backend doesn't show its details now.
 */
function* isListed({ remoteId }: TripWorkflow) {
  const { backend, getState } = yield* getServices()
  const { activeTripWorkflowId, defaultTripWorkflowId, pendingTripWorkflows } = yield* call(() =>
    backend.getTripWorkflowSummaries(getAccessToken(getState())),
  )
  const pendingIds = pendingTripWorkflows.map(({ id }) => id)
  return [activeTripWorkflowId, defaultTripWorkflowId, ...pendingIds].includes(remoteId)
}

function* findWorkflow(id: number) {
  const { getState } = yield* getServices()
  const { activeWorkflow, defaultWorkflow } = getState().tripWorkflow
  return [activeWorkflow, defaultWorkflow].find(workflow => workflow?.id === id)
}
