import { assert } from 'app/core/assert'
import { findChangedDrive, findReadyDrive, isOnTrip } from 'app/models/tripWorkflow/currentStep'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import {
  TripStepTypes,
  TripWorkflowEventTypes,
} from 'app/models/tripWorkflow/tripWorkflowConstants'
import type { AsyncAction, State } from 'app/types'
import { withBusyFlag } from '../busy'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'
import { updateActiveTripWorkflow } from './updateTripWorkflow'

const { ROUTE_COMPLETED, ROUTE_STARTED } = TripWorkflowEventTypes

/**
 * Starts the drive to the next stop. The driver is guided there until the drive or its trip ends.
 */
export const startDriving = (): AsyncAction =>
  withBusyFlag('STARTING DRIVE', ({ dispatch }) =>
    dispatch(updateActiveTripWorkflow(updater => begin(updater, getReadyDrive(updater)))),
  )

/**
 * Starts the next drive automatically if a new plan leads to another stop while the driver is in
 * motion and can't press anything.
 */
export const continueDriving = (): AsyncAction =>
  updateActiveTripWorkflow(updater => {
    const drive = findChangedDrive(updater.workflow)
    if (drive) begin(updater, drive)
  })

/** Ends the drive at its stop. */
export const arriveAtDestination = (): AsyncAction =>
  withBusyFlag('ARRIVING', ({ dispatch }) =>
    dispatch(
      updateActiveTripWorkflow(updater => {
        const { activeStepIndex, steps } = getProgress(updater)
        const step = steps[activeStepIndex ?? -1]
        assert(step?.type === TripStepTypes.Drive, 'current step is not a Drive step')
        arrive(updater, step)
      }),
    ),
  )

/** Ends the drive at its stop even if the driver hasn't pressed START DRIVING. */
export const autoArriveAtDestination = (): AsyncAction =>
  withBusyFlag('COMPLETING DRIVE', ({ dispatch }) =>
    dispatch(updateActiveTripWorkflow(updater => arrive(updater, getReadyDrive(updater)))),
  )

function getProgress({ workflow }: TripWorkflowUpdater) {
  assert(isOnTrip(workflow), 'no active workflow')
  assert(workflow.progress, 'no active workflow progress')
  return workflow.progress
}

function getReadyDrive(updater: TripWorkflowUpdater) {
  const progress = getProgress(updater)
  assert(progress.activeStepIndex !== null, 'all steps are complete')
  const drive = findReadyDrive(progress)
  assert(drive, 'trip is not ready for the upcoming drive step yet')
  return drive
}

function begin(updater: TripWorkflowUpdater, { hasBegun, routeId, fromWaypointId }: DriveStep) {
  if (hasBegun) return
  assertInTruck(updater.state)
  updater.addTripEvent({ type: ROUTE_STARTED, routeId, waypointId: fromWaypointId })
}

function arrive(updater: TripWorkflowUpdater, drive: DriveStep) {
  assertInTruck(updater.state)
  begin(updater, drive)
  const { routeId, toWaypointId: waypointId } = drive
  updater.addTripEvent({ type: ROUTE_COMPLETED, routeId, waypointId })
}

function assertInTruck({ device, vehicle }: State) {
  assert(device.connectedTo, 'not connected to a device')
  assert(vehicle?.remoteId, 'no current vehicle')
}
