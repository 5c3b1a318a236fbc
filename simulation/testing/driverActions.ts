/*
 * Builds trips in memory by replaying a fixed list of driver steps. Each step names only what sets
 * its event apart; `nextEvent` adds the hash, the link to the event before, the plan's version and
 * the time. `continueTrip` commits that event and updates the progress, and `createTripAfter`
 * repeats this from an empty state up to the wanted step. The order of the steps therefore decides
 * what every later trip contains.
 */
import { TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { TripWorkflowState } from 'app/models/tripWorkflow/TripWorkflowState'
import { updateWorkflowProgress } from 'app/models/tripWorkflow/tripProgress'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { TripStarted } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import { testTripWorkflowConfigs } from 'simulation/testForms'

const { Config1 } = testTripWorkflowConfigs
const { ROUTE_COMPLETED, ROUTE_STARTED, TASK_COMPLETED, TRIP_STARTED } = TripWorkflowEventTypes

export type DriverAction = Partial<ConstructorParameters<typeof TripWorkflowEvent>[0]> & {
  type: string
}

/** What the driver does on a trip with the plan `Config1`, in order. */
export const driverActions = {
  'START TRIP': {
    type: TRIP_STARTED,
    properties: Model.serialize(new TripStarted({ config: Config1 })),
  },
  'Trip Configuration': { type: TASK_COMPLETED, taskId: 'task-1' },
  Inspection: { type: TASK_COMPLETED, taskId: 'task-2' },
  'START DRIVING to wp-1': { type: ROUTE_STARTED, routeId: 'route-1' },
  'ARRIVED at wp-1': { type: ROUTE_COMPLETED, routeId: 'route-1', waypointId: 'wp-1' },
  'Finished Loading': { type: TASK_COMPLETED, taskId: 'task-4', waypointId: 'wp-1' },
  Departed: { type: TASK_COMPLETED, taskId: 'task-5', waypointId: 'wp-1' },
  'START DRIVING to wp-2': { type: ROUTE_STARTED, routeId: 'route-2', waypointId: 'wp-1' },
  'ARRIVED at wp-2': { type: ROUTE_COMPLETED, routeId: 'route-2', waypointId: 'wp-2' },
  Empty: { type: TASK_COMPLETED, taskId: 'task-7', waypointId: 'wp-2' },
} satisfies Record<string, DriverAction>

/** Returns a trip, without a phone, on which everything up to this step has been done. */
export function createTripAfter(last: keyof typeof driverActions) {
  // `Object.keys` returns such names in the order in which they are written above, so moving an
  // entry changes the trips.
  const names = Object.keys(driverActions) as (keyof typeof driverActions)[]
  const trip = new TripWorkflow({
    id: 1,
    status: 'ACTIVE',
    config: Config1,
    state: TripWorkflowState.empty,
  })
  // The wanted step is included: for "Inspection" at index 2, three events are committed, at
  // 12:00, 12:01 and 12:02.
  return names
    .slice(0, names.indexOf(last) + 1)
    .reduce((trip, name) => continueTrip(trip, driverActions[name]), trip)
}

/** Adds the next event, one minute after the previous one. */
export const continueTrip = (trip: TripWorkflow, action: DriverAction) =>
  updateWorkflowProgress(trip.withState(trip.state!.commit(nextEvent(trip, action))))

/**
 * The action is spread last, so a test can replace any default, such as `createdAt` or
 * `parentHash`. The trip must have a state.
 */
export function nextEvent({ config, state }: TripWorkflow, action: DriverAction) {
  const { size } = state!.events
  return new TripWorkflowEvent({
    hash: `${size + 1}`,
    parentHash: state!.outcome.sourceEventHash,
    configVersion: config.version,
    createdAt: Temporal.Instant.from('2024-03-10T12:00Z').add({ minutes: size }),
    ...action,
  })
}
