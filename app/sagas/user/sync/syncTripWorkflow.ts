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

// Office and co-driver write on a trip too. What is sent must follow their last event: else it is
// refused, and sent once more when that event is here.

/** Takes in what has happened elsewhere, and answers the plan that the office asks for. */
export function* syncTripWorkflow(id: number, areEventsRefused = false, photos = new PhotoWait()) {
  const isDone =
    (yield* call(followWorkflow, id, areEventsRefused, photos)) ||
    (yield* call(followWorkflow, id, areEventsRefused, photos))
  if (!isDone) throw new BackendError(BackendError.StaleOperation)
}

/** Sends the events that the back-end doesn't have yet. */
export function* uploadWorkflowEvents(id: number) {
  const photos = new PhotoWait()
  yield* call(sendAllEvents, id, photos)
  if (!photos.isPutOff) return
  // Although it may be marked again: this run would only wait once more.
  yield* put(markResourcesSynced([UPLOAD_TRIP_WORKFLOW_EVENTS]))
  yield* put(retrySync([UPLOAD_TRIP_WORKFLOW_EVENTS], 'waiting'))
}

function* sendAllEvents(id: number, photos: PhotoWait) {
  if (yield* call(sendEvents, id, photos)) return
  yield* call(syncTripWorkflow, id, true, photos)
  if (yield* call(sendEvents, id, photos)) return
  const workflow = yield* call(findWorkflow, id)
  if (workflow) yield* call(giveUpIfOver, workflow, new BackendError(BackendError.StaleOperation))
}

/** Gives false when an event was refused as stale. */
function* followWorkflow(id: number, areEventsRefused: boolean, photos: PhotoWait) {
  const workflow = yield* call(findWorkflow, id)
  const changes = workflow && (yield* call(fetchChanges, workflow, areEventsRefused))
  if (!changes) return true
  const { requested_config: requested, ...others } = changes
  yield* putResolve(mergeWorkflowChanges(workflow, BackendTripWorkflow.fromBackend(others)))
  if (!requested || isOver(others)) return true

  const { version } = requested
  if (workflow.isDefault) {
    logger.warn(`ignoring requested config version=${version} for default workflow=${id}`)
    return true
  }
  // The answer depends on where the driver is, which the office has to know too.
  if (!(yield* call(sendEvents, id, photos, true))) return false
  const sent = yield* call(findWorkflow, id)
  if (sent?.status !== TripWorkflowStatus.Active) {
    logger.info(`workflow=${id} is no longer active, cannot handle requested config`)
    return true
  }
  // The driver has gone on meanwhile.
  if (sent.hasUnsentEvents) return false
  return yield* putResolve(handleRequestedConfig(sent, requested))
}

/**
 * Null when the workflow is no longer the driver's. While the back-end may take the events that wait here,
 * its refusal to show the workflow takes nothing away.
 */
function* fetchChanges(workflow: TripWorkflow, areEventsRefused: boolean) {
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
    rethrowInterrupt(error)
    const isGone =
      BackendError.matchesCode(error, BackendError.NodeNotFound) ||
      (isLastingRefusal(error) &&
        (areEventsRefused || !hasUnsentEvents) &&
        !(yield* call(isListed, workflow)))
    if (!isGone) throw error
    yield* putResolve(giveUpWorkflow(workflow))
    return null
  }
}

/**
 * Gives false when they were refused as stale. An event goes after its photos, and those that follow it wait
 * too; `isNeeded` tells whether somebody needs them all.
 */
function* sendEvents(id: number, photos: PhotoWait, isNeeded = false) {
  while (true) {
    const workflow = yield* call(findWorkflow, id)
    if (!workflow?.hasUnsentEvents) return true
    const findPhoto = (event: TripWorkflowEvent) =>
      listUnsentPhotos(event).find(path => !photos.givenUp.has(path))
    const ready = cutBefore(workflow, event => findPhoto(event) !== undefined)
    if (ready.hasUnsentEvents) {
      if (!(yield* call(sendReadyEvents, ready))) return false
      if (ready === workflow) return true
    } else {
      // The driver may fill in another form meanwhile.
      const path = workflow.unsentEvents.map(findPhoto).find(Boolean)!
      if (!(yield* call(sendPhoto, workflow, path, photos, isNeeded))) return true
    }
  }
}

/** The workflow as it was before the first such event that isn't sent. */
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
      // If only the answer got lost, the photos left out come too late. A download tells.
      if (events.some(event => listUnsentPhotos(event).length > 0))
        yield* put(retrySync([DOWNLOAD_TRIP_WORKFLOWS], 'waiting'))
      throw error
    }
    yield* call(giveUpIfOver, workflow, error)
    return true
  }
  yield* putResolve(markWorkflowSynced(workflow))
  return true
}

/** A trip that is over there takes no more events, and must not keep the next one from beginning. */
function* giveUpIfOver(workflow: TripWorkflow, refusal: unknown) {
  const changes = yield* call(fetchChanges, workflow, true)
  if (!changes) return
  const { requested_config: _, ...others } = changes
  if (!isOver(others)) throw refusal
  // An event whose answer got lost has arrived before that.
  yield* putResolve(mergeWorkflowChanges(workflow, BackendTripWorkflow.fromBackend(others)))
  yield* putResolve(giveUpWorkflow(workflow))
}

const isOver = ({ status }: { status: string }) =>
  status === TripWorkflowStatus.Canceled || status === TripWorkflowStatus.Completed

/** Whether the driver has it, be it that the back-end doesn't show it now. */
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
