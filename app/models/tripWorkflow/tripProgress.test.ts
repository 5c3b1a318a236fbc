/*
 * Replays the events of a driver on a simulated trip and checks the progress that results: the
 * active step, the drive that is ready or under way, and the step that each event belongs to. A
 * trip is first brought to a known action, then continued with single events, whose order matters.
 * Steps are checked by index: 0 comes before the first drive, then drives have odd and stops even
 * indices. The last test covers only the order of tasks.
 */
import { continueTrip, createTripAfter, driverActions } from 'simulation/testing/driverActions'
import {
  accept,
  revisePlan,
  withFuelStop,
  withReturn,
  withTaskAtPickup,
} from 'simulation/testing/tripPlans'
import { expect, test } from 'vitest'
import { findChangedDrive, findDriveUnderWay } from './currentStep'
import { TripWorkflowRoutePlan } from './TripWorkflowConfig'
import { TripWorkflowTask } from './TripWorkflowTask'
import { TripWorkflowWaypoint } from './TripWorkflowWaypoint'
import { orderTasksByDependencies } from './taskOrder'

test.each([
  ['START TRIP', 0, 'task-1', null],
  ['Trip Configuration', 0, 'task-2', null],
  ['Inspection', 1, null, 1],
  ['START DRIVING to wp-1', 1, null, 1],
  ['ARRIVED at wp-1', 2, 'task-4', null],
  ['Finished Loading', 2, 'task-5', null],
  ['Departed', 3, null, 3],
  ['START DRIVING to wp-2', 3, null, 3],
  ['ARRIVED at wp-2', 4, 'task-7', null],
  ['Empty', null, undefined, null],
] as const)('after "%s", the trip is at step %s with the task %s', (last, index, task, drive) => {
  const { activeStepIndex, readyDriveStepIndex, steps } = createTripAfter(last).progress!
  expect([activeStepIndex, readyDriveStepIndex]).toEqual([index, drive])
  // No step is active after the last action. The index -1 then finds nothing, which gives the
  // undefined task in the table.
  const step = steps[index ?? -1]
  expect(step?.nextTaskId).toBe(task)
  if (task) expect(step.readyTaskIds).toEqual([task])
  // A drive is never step 0, so a plain truth test is enough here. The drive is ready before it
  // has begun, and only the START actions begin it.
  if (drive) expect(steps[drive].hasBegun).toBe(last.startsWith('START'))
})

test('a drive starts when the driver leaves the stop before it, even if that stop was inserted later', () => {
  // The recorded departure is from wp-1, but in the new plan the drive to wp-2 leaves from wp-3.
  // It therefore no longer counts as under way.
  const changed = continueTrip(createTripAfter('START DRIVING to wp-2'), accept(withFuelStop))
  expect(findDriveUnderWay(changed)).toBeNull()

  const leave = { ...driverActions['START DRIVING to wp-2'], routeId: 'route-3' }
  const arrive = { ...driverActions['ARRIVED at wp-2'], routeId: 'route-3', waypointId: 'wp-3' }
  const toFuelStop = continueTrip(changed, leave)
  expect(findDriveUnderWay(toFuelStop)?.toWaypointId).toBe('wp-3')
  const atFuelStop = continueTrip(toFuelStop, arrive)
  // The drive to the fuel stop is now step 3, the stop is step 4 and the drive to wp-2 is step 5.
  // Nothing is left to do at the fuel stop, so the trip has already moved on to step 5.
  expect(atFuelStop.progress).toMatchObject({ activeStepIndex: 5, readyDriveStepIndex: 5 })
  expect(findDriveUnderWay(atFuelStop)).toBeNull()

  // The same route is reported a second time, now with wp-3 as the place of departure.
  const onward = { ...driverActions['START DRIVING to wp-2'], waypointId: 'wp-3' }
  expect(findDriveUnderWay(continueTrip(atFuelStop, onward))?.toWaypointId).toBe('wp-2')
})

test('a drive that a new plan inserts behind the truck does not start automatically', () => {
  const done = continueTrip(createTripAfter('Empty'), accept(withFuelStop))
  const [toPickup, toFuelStop, toEnd] = withFuelStop.routePlan!.routes
  const between = toFuelStop.clone({ id: 'route-4', toWaypointId: 'wp-4' })
  const withOneMore = withFuelStop.clone({
    version: 3,
    routePlan: new TripWorkflowRoutePlan({ routes: [toPickup, between, toFuelStop, toEnd] }),
    waypoints: [...withFuelStop.waypoints, new TripWorkflowWaypoint({ id: 'wp-4' })],
  })
  // The truck is already at the fuel stop when another plan inserts wp-4 before it.
  const detour = [
    accept(withFuelStop),
    { ...driverActions['START DRIVING to wp-2'], routeId: 'route-3' },
    { ...driverActions['ARRIVED at wp-2'], routeId: 'route-3', waypointId: 'wp-3' },
    accept(withOneMore),
  ]
  const atDetour = detour.reduce(continueTrip, createTripAfter('START DRIVING to wp-2'))
  for (const trip of [done, atDetour]) {
    // Step 3 is the inserted drive in both trips, to wp-3 in one and to wp-4 in the other. The
    // truck did leave wp-1 in both, but it has arrived elsewhere since.
    expect(trip.progress!.steps[3]).toMatchObject({ fromWaypointId: 'wp-1', hasBegun: false })
    expect(findChangedDrive(trip)).toBeNull()
  }
})

test('a task that is done at a stop after a new plan leads back there belongs to the stop', () => {
  const task = withTaskAtPickup.findTask('task-8')!
  const plan = revisePlan({
    tasks: [...withTaskAtPickup.tasks, task.clone({ id: 'photo', required: false })],
  })
  // The truck is already on the way to wp-2 when this form for wp-1 comes in.
  const photo = { type: 'TASK_COMPLETED', taskId: 'photo', waypointId: 'wp-1' }
  const trip = [accept(plan), photo].reduce(continueTrip, createTripAfter('START DRIVING to wp-2'))
  // The photo counts at step 2, the stop at wp-1, so only task-8 is still ready there.
  expect(trip.progress!.steps[2]).toMatchObject({ readyTaskIds: ['task-8'], nextTaskId: 'task-8' })
})

test('a trip that comes back to a stop waits there until the driver leaves again', () => {
  const back = [
    accept(withReturn),
    { type: 'ROUTE_STARTED', routeId: 'back', waypointId: 'wp-2' },
    { type: 'ROUTE_COMPLETED', routeId: 'back', waypointId: 'wp-1' },
  ].reduce(continueTrip, createTripAfter('Empty'))
  // Step 5 is the drive back and step 6 the second stop at wp-1, so step 7 is the next drive. It
  // is ready but not under way, although the truck has left wp-1 once before.
  expect(back.progress).toMatchObject({ activeStepIndex: 7, readyDriveStepIndex: 7 })
  expect([findDriveUnderWay(back), findChangedDrive(back)]).toEqual([null, null])

  const onward = { type: 'ROUTE_STARTED', routeId: 'again', waypointId: 'wp-1' }
  const report = { type: 'TASK_COMPLETED', taskId: 'accident' }
  const { steps } = [report, onward].reduce(continueTrip, back).progress!
  // The report came before the departure, so it belongs to the second visit to wp-1 at step 6, and
  // not to the first one at step 2.
  expect(steps.findIndex(step => step.completedEvents.some(e => e.taskId === 'accident'))).toBe(6)
  expect(steps[7].hasBegun).toBe(true)
})

test('reports and late forms belong to the step that is in progress', () => {
  const report = { type: 'TASK_COMPLETED', taskId: 'accident' }
  const late = { type: 'TASK_SKIPPED', taskId: 'task-4' }
  const trip = [report, late].reduce(continueTrip, createTripAfter('START DRIVING to wp-2'))
  // The arrival comes last, to show that both events stay with the drive and don't move on to the
  // stop.
  const { steps } = continueTrip(trip, driverActions['ARRIVED at wp-2']).progress!
  // The second event of task-4 is listed with the drive at step 3, while the first one stays at
  // step 2.
  expect(steps.map(step => step.completedEvents.map(event => event.taskId))).toEqual([
    ['task-1', 'task-2'],
    [],
    ['task-4', 'task-5'],
    ['accident', 'task-4'],
    [],
  ])
})

// Each key is a task, in the order of the plan, and each letter of its value is a task that it
// waits for. In the first case, C comes before the chain of A and B because nothing links it to
// them. In the last one, Z isn't in the list and holds nothing up.
test.each([
  [{ A: '', B: 'A', C: '' }, 'CAB'],
  [{ B: 'A', A: '', D: 'C', C: '' }, 'ABCD'],
  [{ X: 'AB', A: '', B: '' }, 'ABX'],
  [{ A: 'Z', B: '' }, 'AB'],
])('the tasks %j are done in the order %s', (tasks, order) => {
  const list = Object.entries(tasks).map(
    ([id, after]) => new TripWorkflowTask({ id, afterTaskIds: [...after] }),
  )
  expect(orderTasksByDependencies(list).map(task => task.id)).toEqual([...order])
})
