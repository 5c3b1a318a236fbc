/*
 * Turns a press on a drive button into a question, and hands over the matching action to run on
 * YES. Without a vehicle, the press only leads to a notice. Asking, running and navigating all go
 * through TripControlsContext, so the hook must be used below its provider.
 */
import {
  arriveAtDestination,
  autoArriveAtDestination,
  startDriving,
} from 'app/actions/tripWorkflow'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { getStopName } from 'app/models/tripWorkflow/stopTexts'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import type { DriveControl } from 'app/models/tripWorkflow/tripTimeline'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { use } from 'react'
import { TripControlsContext } from './TripControls'

/** Handles the buttons of a drive. Each press is confirmed, because the dispatcher is notified. */
export function useDriveControl(
  trip: TripWorkflow,
  { toWaypointId }: DriveStep,
  hasVehicle: boolean,
) {
  const dispatch = useAppDispatch()
  const { ask, attempt, onGoToDashboard } = use(TripControlsContext)
  const isNavigating = useAppSelector(state => state.mapping.isNavigating)
  const name = getStopName(trip.config.findWaypoint(toWaypointId)) ?? 'the destination'
  // Only the ARRIVED button depends on this. COMPLETE DRIVE uses the automatic arrival whether or
  // not navigation is running.
  const arrive = isNavigating ? arriveAtDestination : autoArriveAtDestination

  // The Record type makes the compiler ask for an entry here when DriveControl gains a button.
  const questions: Record<DriveControl, { text: string; need: string; action: () => unknown }> = {
    'START DRIVING': {
      text: 'Are you ready to start driving?',
      need: 'You cannot enter navigation without a connected vehicle. Please connect to your vehicle before you start driving.',
      // The dashboard opens only after the start has gone through. If it fails, the driver stays
      // on the trip.
      action: async () => {
        await dispatch(startDriving())
        return onGoToDashboard()
      },
    },
    'COMPLETE DRIVE': {
      text: 'Your current location indicates you are already at the next stop. Would you like to complete the drive to that stop?',
      need: 'You cannot complete the drive without a connected vehicle. Please connect to your vehicle before completing the drive.',
      action: () => dispatch(autoArriveAtDestination()),
    },
    ARRIVED: {
      text: `Have you arrived at ${name}?`,
      need: 'You cannot confirm your arrival at a stop without a connected vehicle. Please connect to your vehicle before confirming your arrival.',
      action: () => dispatch(arrive()),
    },
  }
  return (control: DriveControl) => {
    const { text, need, action } = questions[control]
    // Checked before the question, so the driver never confirms something that can't be done. This
    // notice has no answers and runs no action.
    if (!hasVehicle) return ask({ isSerious: true, title: 'Need Vehicle Connection', text: need })
    ask({ text, answers: { no: 'NO', yes: 'YES', onYes: () => attempt(action) } })
  }
}
