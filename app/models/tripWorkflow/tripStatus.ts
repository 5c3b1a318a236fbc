/*
 * Turns the progress of a trip into the short texts that the driver reads. The title depends first
 * on whether there is a trip with progress, then on the type of its active step. Stop markers are
 * looked up in one table while driving and in another at the stop.
 */
import { findReadyDrive, isOnTrip } from './currentStep'
import { getStopName } from './stopTexts'
import type { TripWorkflow } from './TripWorkflow'
import { TripStepTypes } from './tripWorkflowConstants'

/** Returns what a driver with trips reads below the map. */
export function getTripTaskStatusDescription(
  /** The trip in progress. */
  trip: TripWorkflow | null,
  /** True if a trip is in progress or waiting. */
  hasTrip: boolean,
  activeTaskId: string | null,
): { title: string; text: null } {
  return { title: describeTrip(trip, hasTrip, activeTaskId), text: null }
}

function describeTrip(trip: TripWorkflow | null, hasTrip: boolean, activeTaskId: string | null) {
  if (!hasTrip) return 'No Active or Upcoming Trips'
  // Also covers a trip that is waiting while none is in progress: hasTrip is true, but trip is
  // null.
  if (!trip?.progress) return 'Trip Received'
  const { activeStepIndex, steps } = trip.progress
  if (activeStepIndex === null) return 'Trip Complete'
  const step = steps[activeStepIndex]
  if (step.type === TripStepTypes.Drive) {
    const stop = trip.config.findWaypoint(step.toWaypointId)
    const name = getStopName(stop)
    if (!step.hasBegun) return `Get ready to drive to ${name ?? 'next stop'}`
    const kind = destinations.get(stop?.marker ?? '') ?? 'next stop'
    // For the marker 'fuel', this gives 'En route to fuel location', or 'En route to fuel location
    // at Depot' if the stop's name is 'Depot'.
    return `En route to ${name === null ? kind : `${kind} at ${name}`}`
  }
  // Has to come before the check for the pre-trip step, which is itself the last step of a trip
  // without stops.
  const isEnd = activeStepIndex === steps.length - 1 && step.nextTaskId === null
  if (isEnd && activeTaskId === null) return 'End of Trip'
  if (step.type === TripStepTypes.PreTrip) return 'Pre-trip'
  return places.get(trip.config.findWaypoint(step.waypointId)?.marker ?? '') ?? 'Trip'
}

/**
 * Has the same keys as `places`. A marker that is missing here is shown as 'next stop', one that
 * is missing there as 'Trip'.
 */
const destinations = new Map([
  ['pickup', 'pickup location'],
  ['dropoff', 'dropoff location'],
  ['dispatch', 'dispatch location'],
  ['fuel', 'fuel location'],
  ['home', 'home'],
  ['relay_on', 'relay on location'],
  ['relay_off', 'relay off location'],
])

const places = new Map([
  ['pickup', 'At Pickup'],
  ['dropoff', 'At Dropoff'],
  ['dispatch', 'At Dispatch'],
  ['fuel', 'At Fuel Stop'],
  ['home', 'At Home'],
  ['relay_on', 'At Relay On'],
  ['relay_off', 'At Relay Off'],
])

/** Returns why there is no route to the next stop. */
export const getTripRouteError = (workflow: TripWorkflow | null): string | null =>
  isOnTrip(workflow) ? (findReadyDrive(workflow.progress)?.route?.routeError ?? null) : null
