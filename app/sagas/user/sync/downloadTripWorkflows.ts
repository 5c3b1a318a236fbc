/*
 * Brings the phone's trips in line with the backend in a fixed order: it syncs the trips already
 * active here, starts those activated elsewhere, and finally rebuilds the queue. One summary
 * response feeds the last two steps, while the store is read again in each of them to see what
 * earlier ones changed. Following, starting, reading or refusing a trip runs in `attempt` under a
 * label with its ID, whereas a failed summary request ends the whole download.
 */
import { retrySync } from 'app/actions/sync'
import { startTripWorkflowFromBackend } from 'app/actions/tripWorkflow/startTripWorkflowFromBackend'
import { updateQueueFromBackend } from 'app/actions/tripWorkflow/updateQueueFromBackend'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { affectsAllRequests, BackendError, isLastingRefusal } from 'app/models/BackendError'
import { TripWorkflow } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { BackendTripWorkflow } from 'app/models/tripWorkflow/TripWorkflow'
import { updateWorkflowProgress } from 'app/models/tripWorkflow/tripProgress'
import { TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { getAccessToken } from 'app/reducers/user'
import type { State } from 'app/types'
import { attempt } from './attempt'
import { syncTripWorkflow } from './syncTripWorkflow'

const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Downloads the driver's trips, and what has happened on them elsewhere. */
export function* downloadTripWorkflows() {
  const { backend, getState } = yield* getServices()
  const { carrier, tripWorkflow } = getState()
  if (!carrier?.isTripWorkflowEnabled) return
  const { activeWorkflow, defaultWorkflow } = tripWorkflow
  // Either slot may be empty, and the `Set` visits a trip only once if both slots hold the same
  // object.
  for (const workflow of new Set([activeWorkflow, defaultWorkflow])) {
    if (!workflow) continue
    yield* attempt(DOWNLOAD_TRIP_WORKFLOWS, `follow workflow=${workflow.id}`, () =>
      syncTripWorkflow(workflow.id!),
    )
  }
  const { activeTripWorkflowId, defaultTripWorkflowId, pendingTripWorkflows } = yield* call(() =>
    backend.getTripWorkflowSummaries(getAccessToken(getState())),
  )
  // Do this before updating the queue, so that a trip that was started elsewhere doesn't disappear
  // in between.
  yield* followActivation(activeTripWorkflowId, false)
  yield* followActivation(defaultTripWorkflowId, true)
  yield* updateQueue(pendingTripWorkflows)
}

/** Starts the trip that is active on the backend, as soon as no other one is active here. */
function* followActivation(remoteId: string | null, forDefault: boolean) {
  const { backend, getState } = yield* getServices()
  // Read here instead of passed in, because the steps before may have changed these slots.
  const { activeWorkflow, defaultWorkflow } = getState().tripWorkflow
  // An empty slot gives `undefined`, which equals neither flag, so it can't pass for a trip of the
  // wanted kind.
  const current = [activeWorkflow, defaultWorkflow].find(known => known?.isDefault === forDefault)
  if (!remoteId || current?.remoteId === remoteId) return
  if (current) {
    logger.info(
      `detected a remote activation in ${forDefault ? 'default' : 'trip'} workflow=${remoteId} while we still have locally active workflow=${current.remoteId}, must wait before switching to the new workflow`,
    )
    // The local trip stays as it is. The retry includes the upload of trip events, and the remote
    // trip is considered again on a later run.
    yield* put(retrySync([DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS], 'waiting'))
    return
  }
  yield* attempt(DOWNLOAD_TRIP_WORKFLOWS, `start workflow=${remoteId}`, function* () {
    const options = { includeEvents: !forDefault }
    const data = yield* call(() =>
      backend.getTripWorkflowSummaryById(getAccessToken(getState()), remoteId, options),
    )
    const remote = BackendTripWorkflow.fromBackend(data)
    yield* putResolve(startTripWorkflowFromBackend(remote, { forDefault }))
  })
}

/**
 * With A accepted and B requested in `pending`, and A and C in the local queue, A is read, B is
 * refused and C is checked by itself. The new queue is then A, followed by C if `isStillAccepted`
 * returns true.
 */
function* updateQueue(pending: readonly PendingTrip[]) {
  const { getState } = yield* getServices()
  const trips: TripWorkflow[] = []
  for (const data of pending) {
    const { id, status } = data
    const isAccepted = status === TripWorkflowStatus.Accepted
    const purpose = `${isAccepted ? 'read the accepted' : 'refuse the requested'} workflow=${id}`
    // Any status but Accepted leads to a refusal. The async wrapper turns an error thrown by
    // `readTrip` into a rejected promise.
    yield* attempt(DOWNLOAD_TRIP_WORKFLOWS, purpose, () =>
      isAccepted ? call(async () => trips.push(readTrip(data, getState()))) : refuseRequest(id),
    )
  }
  for (const trip of getState().tripWorkflow.tripQueue) {
    const isListed = pending.some(({ id }) => id === trip.remoteId)
    // Only unlisted trips cost a request of their own. If that check throws, the queue is not
    // updated at all.
    if (!isListed && (yield* isStillAccepted(trip))) trips.push(trip)
  }
  yield* putResolve(updateQueueFromBackend(trips))
}

interface PendingTrip {
  id: string
  status: string
}

/** Throws an error if the trip is invalid. */
function readTrip(data: object, { user }: State) {
  const trip = TripWorkflow.fromBackend(BackendTripWorkflow.fromBackend(data))
  const isOurs = trip.drivers.some(({ remoteId }) => remoteId === user?.remoteId)
  assert(isOurs, 'the driver is none of its drivers')
  return updateWorkflowProgress(trip)
}

function* refuseRequest(id: string) {
  const { backend, getState } = yield* getServices()
  logger.info(`auto-rejecting requested trip workflow=${id}`)
  const { appBuildNumber, appBundleId } = SystemInfo
  const comment = `[system-message] app=${appBundleId} version=${appBuildNumber} does not support the driver request workflow`
  yield* call(() =>
    backend.respondToTripWorkflowRequest(getAccessToken(getState()), id, false, comment),
  )
}

/**
 * Returns true if the driver still has the trip. The list may lack it only because the backend
 * couldn't read it.
 */
function* isStillAccepted({ remoteId }: TripWorkflow) {
  const { backend, getState } = yield* getServices()
  try {
    const { status } = yield* call(() =>
      backend.getTripWorkflowChangesById(getAccessToken(getState()), remoteId!, null, {
        includeEvents: false,
      }),
    )
    return status === TripWorkflowStatus.Accepted
  } catch (error) {
    // An interrupt must leave first, or it could be taken below for a reason to keep the trip.
    rethrowInterrupt(error)
    if (affectsAllRequests(error)) throw error
    // An unknown trip or a lasting refusal drops the trip from the queue, while any other error
    // that concerns only this request keeps it.
    return !BackendError.matchesCode(error, BackendError.NodeNotFound) && !isLastingRefusal(error)
  }
}
