/*
 * Offers new plans in the middle of played trips. `respond` validates the plan, then commits its
 * acceptance and returns the step where the driver would carry on. Valid plans are checked by that
 * step, invalid ones by the message of the error.
 */
import { createTripAfter, nextEvent } from 'simulation/testing/driverActions'
import {
  accept,
  revisePlan,
  withFuelStop,
  withReturn,
  withSwappedRoutes,
  withTaskAfter,
  withTaskAtPickup,
  withTaskBefore,
} from 'simulation/testing/tripPlans'
import { expect, test } from 'vitest'
import { updateWorkflowProgress } from './tripProgress'
import { validateRequestedConfig } from './validateRequestedConfig'

/**
 * Moves task-8 from the pickup to wp-2, so that the last stop gets another task.
 */
const withTaskAtEnd = revisePlan({
  tasks: withTaskAtPickup.tasks.map(task =>
    task.id === 'task-8' ? task.clone({ atWaypointIds: ['wp-2'] }) : task,
  ),
})

const withoutFirstTask = revisePlan({
  tasks: withFuelStop.tasks.filter(({ id }) => id !== 'task-1'),
})

const respond = (last: Parameters<typeof createTripAfter>[0], config: typeof withFuelStop) => {
  const trip = createTripAfter(last)
  const event = nextEvent(trip, accept(config))
  validateRequestedConfig(trip, event)
  // Repeats the calculation that the validation made, since validateRequestedConfig returns
  // nothing.
  const { steps, activeStepIndex } = updateWorkflowProgress(
    trip.withState(trip.state!.commit(event)),
  ).progress!
  return steps[activeStepIndex!]
}

// After 'Empty', all five steps are done, so the old position counts as 5. withReturn continues at
// step 5, a new drive. withTaskAtEnd goes back to step 4, which is allowed because no later step
// has begun.
test.each([
  ['START TRIP', withoutFirstTask, { readyTaskIds: ['task-2'] }],
  ['Departed', withTaskAtPickup, { waypointId: 'wp-1', nextTaskId: 'task-8' }],
  ['START DRIVING to wp-2', withFuelStop, { fromWaypointId: 'wp-1', toWaypointId: 'wp-3' }],
  ['Empty', withReturn, { routeId: 'back', hasBegun: false }],
  ['Empty', withTaskAtEnd, { waypointId: 'wp-2', nextTaskId: 'task-8' }],
] as const)('after "%s", a valid new plan is accepted', (last, config, step) => {
  expect(respond(last, config)).toMatchObject(step)
})

// withTaskAtPickup is valid after 'Departed' but not here: the drive to wp-2 has begun, so the
// driver can't be sent back to wp-1. The messages about a missing task and a cycle don't come from
// the assertions in validateRequestedConfig, but from calls made on the way.
test.each([
  [
    'START DRIVING to wp-2',
    'previously completed step 2 (waypoint wp-1) is now incomplete',
    withTaskAtPickup,
  ],
  [
    'ARRIVED at wp-2',
    'previously completed step 3 (drive wp-1 to wp-3) is now incomplete',
    withFuelStop,
  ],
  ['Empty', 'previously completed step 3 (drive wp-1 to wp-3) is now incomplete', withFuelStop],
  ['Empty', 'previously completed step 0 (pretrip) is now incomplete', withTaskBefore],
  ['ARRIVED at wp-2', 'reordered waypoints in completed portion of workflow', withSwappedRoutes],
  [
    'START TRIP',
    'task task-7 has non-existant dependant task task-9',
    withTaskAfter('task-7', 'task-9'),
  ],
  ['START TRIP', 'Possible cycle in graph', withTaskAfter('task-7', 'task-7')],
  ['START TRIP', 'version 1 is not newer than version 1', revisePlan({ version: 1 })],
] as const)('after "%s", an invalid new plan is rejected: %s', (last, reason, config) => {
  expect(() => respond(last, config)).toThrow(reason)
})
