import { assert } from 'app/core/assert'
import { createDeferred } from 'app/core/async/Deferred'
import { getLogger } from 'app/core/logging'
import { watchStore } from 'app/core/store'
import { BackendError } from 'app/models/BackendError'
import { listUnsentPhotos } from 'app/models/forms/formPhotos'
import { SyncResources } from 'app/models/syncResources'
import { isOnTrip } from 'app/models/tripWorkflow/currentStep'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { TripStarted } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import type { AsyncAction, State } from 'app/types'
import { clearBusyFlag, setBusyFlag, withBusyFlag } from '../busy'
import { forceSync, needsSync } from '../sync'
import { buildTripWorkflowEvent } from './buildTripWorkflowEvent'
import { postTripEvent } from './postTripEvent'
import { updateActiveTripWorkflow } from './updateTripWorkflow'

const STARTING = 'STARTING TRIP'
const SENDING_PHOTOS = 'SENDING PHOTOS OF YOUR LAST TRIP'

const logger = getLogger('app.actions.tripWorkflow')
const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

/**
 * Starts a trip from the queue. The backend has to accept the start first, so that no one else can
 * start this trip.
 */
export const startTrip = (workflowId: number): AsyncAction =>
  withBusyFlag(STARTING, async ({ dispatch }) => {
    for (const resources of [
      [DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS],
      [DOWNLOAD_TRIP_WORKFLOWS],
    ]) {
      if (!(await dispatch(syncUnlessCancelled(resources)))) return
      if (await dispatch(tryToStart(workflowId))) return
    }
    throw new BackendError(BackendError.StaleOperation)
  })

/** Returns false if the driver cancels the wait. The sync itself continues. */
const syncUnlessCancelled =
  (resources: readonly string[]): AsyncAction<boolean> =>
  async ({ dispatch, getState, store }) => {
    const cancelled = createDeferred<boolean>()
    const waiting = new AbortController()
    const exchange = dispatch(forceSync(resources, waiting.signal)).then(() => true)
    const cancel = () => {
      waiting.abort()
      cancelled.resolve(false)
    }
    const show = (isSending: boolean) =>
      dispatch(setBusyFlag(isSending ? SENDING_PHOTOS : STARTING, cancel))
    let token = show(isSendingPhotos(getState()))
    const stopWatching = watchStore(store, isSendingPhotos, ({ slice }) => {
      dispatch(clearBusyFlag(token))
      token = show(slice)
    })
    try {
      return await Promise.race([exchange, cancelled.promise])
    } finally {
      stopWatching()
      dispatch(clearBusyFlag(token))
    }
  }

/** Returns true while the photos of a trip are being sent, which can take minutes. */
const isSendingPhotos = ({ sync, tripWorkflow: { activeWorkflow } }: State) =>
  sync.underWay.includes(UPLOAD_TRIP_WORKFLOW_EVENTS) &&
  activeWorkflow?.isDefault === false &&
  activeWorkflow.unsentEvents.some(event => listUnsentPhotos(event).length > 0)

/** For developers: starts the first trip in the queue, unless another trip is active. */
export const debugStartNextTrip =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeWorkflow, tripQueue } = getState().tripWorkflow
    if (!activeWorkflow && tripQueue[0]) await dispatch(startTrip(tripQueue[0].id!))
  }

/** Returns false if the backend has newer information about the trip than the phone. */
const tryToStart =
  (workflowId: number): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const state = getState()
    const { activeWorkflow, tripQueue } = state.tripWorkflow
    if (activeWorkflow?.id === workflowId) {
      logger.debug(`workflow=${workflowId} was already started`)
      return true
    }
    const isFree = !activeWorkflow || activeWorkflow.isDefault
    // A trip that has ended stays active until the backend has accepted its events, which may never
    // happen.
    assert(
      isFree || isOnTrip(activeWorkflow),
      "Your carrier's office has not accepted all of your last trip. Please try again later, or ask them to cancel it.",
    )
    assert(
      isFree,
      `workflow=${activeWorkflow?.id} is already started, cannot start workflow=${workflowId}`,
    )
    const workflow = tripQueue.find(({ id }) => id === workflowId)
    if (!workflow) {
      logger.error(`could not find workflow=${workflowId}`)
      throw new BackendError(BackendError.NodeNotFound)
    }
    const event = buildTripWorkflowEvent(workflow, state, {
      type: TripWorkflowEventTypes.TRIP_STARTED,
      properties: new TripStarted({ config: workflow.config }),
    })
    if (!(await dispatch(postTripEvent(workflow, event)))) return false

    await dispatch(
      updateActiveTripWorkflow(updater => {
        // A download may have started the trip on this phone in the meantime.
        if (updater.workflow?.id === workflowId) return
        assert(
          !updater.workflow || updater.workflow.isDefault,
          'cannot start a trip when one is already active',
        )
        const queued = updater.state.tripWorkflow.tripQueue.find(({ id }) => id === workflowId)
        assert(queued, `could not find workflow=${workflowId} in the pending queue`)
        assert(
          queued.localEventHash === null,
          `workflow=${workflowId} already has events, we cannot start it`,
        )
        updater.workflow = queued
        updater.addTripEvent(event)
        updater.updateRemoteEventHash(event.hash)
        // The office may have changed the plan while the trip was waiting.
        updater.addSuccessAction(needsSync([DOWNLOAD_TRIP_WORKFLOWS]))
      }),
    )
    return true
  }
