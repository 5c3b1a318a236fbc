/*
 * Ends the trip that the driver is on by recording its completion under a busy flag, and closes
 * any open task once that has succeeded.
 */
import { assert } from 'app/core/assert'
import { isOnTrip } from 'app/models/tripWorkflow/currentStep'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import type { AsyncAction } from 'app/types'
import { withBusyFlag } from '../busy'
import { cancelActiveTask } from './endTask'
import { updateActiveTripWorkflow } from './updateTripWorkflow'

export const endTrip = (): AsyncAction =>
  withBusyFlag('ENDING TRIP', ({ dispatch }) =>
    dispatch(
      updateActiveTripWorkflow(updater => {
        assert(isOnTrip(updater.workflow), 'no active workflow')
        updater.addTripEvent({ type: TripWorkflowEventTypes.TRIP_COMPLETED })
        // Closing the task here directly would lose an open form even if the update failed.
        updater.addSuccessAction(cancelActiveTask())
      }),
    ),
  )
