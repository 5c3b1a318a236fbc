/*
 * Moves a trip along by one action per call, and describes its state in a form that can be
 * compared. If no trip is active, workOnTrip starts the first one in the queue. Otherwise it
 * records one event, which findNextEvent derives from the given number and the progress of the
 * trip. The number alone decides nothing, since the same one can lead to different events as the
 * trip goes on.
 */
import { type NewTripEvent, startTrip, updateActiveTripWorkflow } from 'app/actions/tripWorkflow'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { findReadyDrive } from 'app/models/tripWorkflow/currentStep'
import {
  TripStepTypes,
  TripWorkflowEventTypes,
} from 'app/models/tripWorkflow/tripWorkflowConstants'
import type { AsyncAction } from 'app/types'

const { ROUTE_COMPLETED, ROUTE_STARTED, TASK_COMPLETED } = TripWorkflowEventTypes

/** The driver begins the trip, goes on or reports something. Gives the event once it is recorded. */
export const workOnTrip =
  (value: number): AsyncAction<string | undefined> =>
  async ({ dispatch, getState }) => {
    const { activeWorkflow, tripQueue } = getState().tripWorkflow
    if (activeWorkflow) {
      return dispatch(
        updateActiveTripWorkflow(
          updater => updater.addTripEvent(findNextEvent(updater.workflow!, value)).hash,
        ),
      )
    }
    // Starting a trip gives undefined, just like an empty queue, so the result doesn't tell the
    // two apart.
    if (tripQueue[0]) await dispatch(startTrip(tripQueue[0].id!))
    return undefined
  }

/** What the phone takes the trip to be. */
export const describeTrip =
  (): AsyncAction<TripDescription | null> =>
  async ({ getState }) => {
    const { activeWorkflow: trip } = getState().tripWorkflow
    if (!trip) return null
    const { config, localEventHash, progress, remoteEventHash, state } = trip
    // Event hashes are sorted, so two descriptions don't differ merely because the events were
    // stored in another order. The heads and steps keep their order, which has a meaning.
    return {
      heads: [localEventHash, remoteEventHash],
      events: [...state!.events.keys()].sort(),
      version: config.version,
      steps: progress!.steps.map(step => [
        step.type,
        step.hasBegun,
        step.isCompleted,
        ...step.completedEvents.map(event => event.hash).sort(),
      ]),
    }
  }

export interface TripDescription {
  heads: (string | null)[]
  events: string[]
  version: number
  steps: unknown[]
}

/**
 * Multiples of three advance the trip if possible: a ready task comes first, then the start or end
 * of a ready drive. Everything else reports 'accident'. With a drive under way and no ready task,
 * 6 gives ROUTE_COMPLETED at the waypoint where the drive ends, but 7 gives 'accident'.
 */
function findNextEvent({ progress }: TripWorkflow, value: number): NewTripEvent {
  const { activeStepIndex, steps } = progress!
  // Without an active step, the last one is used, so there has to be at least one step. An index
  // of 0 is kept, because ?? replaces only null and undefined.
  const step = steps[activeStepIndex ?? steps.length - 1]
  // Only stops have a waypoint of their own. The events of a drive use its two ends instead.
  const waypointId = step.type === TripStepTypes.Stop ? step.waypointId : null
  const drive = findReadyDrive(progress)
  if (value % 3 === 0) {
    const [taskId] = step.readyTaskIds
    if (taskId) return { type: TASK_COMPLETED, taskId, waypointId }
    if (drive) {
      const { fromWaypointId, hasBegun, routeId, toWaypointId } = drive
      return hasBegun
        ? { type: ROUTE_COMPLETED, routeId, waypointId: toWaypointId }
        : { type: ROUTE_STARTED, routeId, waypointId: fromWaypointId }
    }
  }
  return { type: TASK_COMPLETED, taskId: 'accident', waypointId }
}
