/*
 * Works out from the app's state what a driver could press, without dispatching anything. The
 * steps of one trip are turned into buttons in their order, and each button carries a function
 * that creates its action, so the caller decides when to dispatch it.
 */
import {
  arriveAtDestination,
  autoArriveAtDestination,
  endTrip,
  openTask,
  startDriving,
  startTrip,
} from 'app/actions/tripWorkflow'
import {
  chooseDriveControl,
  END_TRIP,
  listSteps,
  listTasks,
  START_TRIP,
} from 'app/models/tripWorkflow/tripTimeline'
import { TripStepTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { isMapUsable } from 'app/reducers/mapping'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import type { AsyncAction, State } from 'app/types'

export interface Button {
  name: string
  action: () => AsyncAction<unknown>
}

/** Returns the buttons that the driver can press on the trip screen. Empty without a trip. */
export function listButtons(state: State): Button[] {
  const { geofencedWaypointIds, tripQueue, activeTaskId } = state.tripWorkflow
  const active = getActiveTrip(state)
  // Without an active trip, the first one in the queue is shown as pending, so that its start
  // button can appear.
  const trip = active ?? tripQueue[0]
  if (!trip) return []
  const steps = listSteps(trip, { isPending: !active, showsPast: false })
  return steps.flatMap(({ step, ...shown }): Button[] => {
    if (step.type === TripStepTypes.Drive) {
      const isNear = geofencedWaypointIds.has(step.toWaypointId)
      const surroundings = { isNear, isMapUsable: isMapUsable(state.mapping) }
      const name = chooseDriveControl({ ...shown, step }, surroundings)
      const arrive = state.mapping.isNavigating ? arriveAtDestination : autoArriveAtDestination
      // A drive step gives one button or none. Any name other than START DRIVING means arriving,
      // by the action that fits the navigation state.
      return name ? [{ name, action: name === 'START DRIVING' ? startDriving : arrive }] : []
    }
    return listTasks(trip, { ...shown, step }, { showsCompleted: false, activeTaskId }).flatMap(
      ({ buttonText, task, title }) => {
        if (!buttonText) return []
        // The start and end markers are compared by identity first, because `openTask` is meant
        // for the trip's own tasks.
        if (task === START_TRIP) return { name: buttonText, action: () => startTrip(trip.id!) }
        if (task === END_TRIP) return { name: buttonText, action: endTrip }
        return { name: `${buttonText} ${title}`, action: () => openTask(task) }
      },
    )
  })
}
