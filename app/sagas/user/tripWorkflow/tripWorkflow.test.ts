/*
 * Drives a simulated truck along a trip and checks the guidance, the stored trip and the events
 * that the office receives. A real `BackendServer` runs in the test, so a change by the office
 * reaches the phone only through a sync. The clock is simulated too: actions go through `act`,
 * which runs the timers until they finish, and the truck's position follows from the time of day.
 * Most expectations therefore depend on the legs set up in `startWithTrip`.
 */
import { routeLimits, showRouteLimits, startNavigation } from 'app/actions/mapping'
import { markUserAsLoggedOut, SET_CARRIER } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import {
  arriveAtDestination,
  autoArriveAtDestination,
  calculateRouteForStep,
  completeTask,
  completeTripConfigTask,
  endTrip,
  SET_ACTIVE_WORKFLOW,
  startDriving,
  startTask,
  startTrip,
} from 'app/actions/tripWorkflow'
import { Model } from 'app/models/RecordBase'
import { SyncResources } from 'app/models/syncResources'
import { speech } from 'app/platform/speech'
import { openRoads } from 'app/services/navigation/roads/openRoads'
import type { AsyncAction } from 'app/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { demoDriver } from 'simulation/backend/seed'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { createDataFolder } from 'simulation/testing/application'
import { advanceTime, runTimersUntil } from 'simulation/testing/clock'
import { fillDisk } from 'simulation/testing/database'
import { refuse } from 'simulation/testing/faults'
import { createClientOf } from 'simulation/testing/office'
import { startAgain, startInTruck } from 'simulation/testing/startInTruck'
import { drives } from 'simulation/truck/drives'
import { beforeAll, expect, test, vi } from 'vitest'

const { DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS } = SyncResources

const [, interstate] = drives.trip.legs
/**
 * Five minutes are enough to reach the next stop, and keep the times in the tests easy to follow.
 */
const drive = { ...interstate, minutes: 5 }
const kansasCity = { latitude: 39.0997, longitude: -94.5786 }

// Load the roads first. Otherwise, the test's clock would run far ahead while they load.
beforeAll(openRoads)

/**
 * Starts a phone whose driver has a trip with stops five minutes apart. The truck drives off at
 * 8:05 and 8:15.
 */
async function startWithTrip() {
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  const services = { backend: createClientOf(server) }
  const { start } = drives.trip
  // The truck stands until 8:05, drives until 8:10, stands until 8:15 and drives until 8:20. The
  // last leg keeps it parked for the rest of a test.
  const legs = [{ minutes: 5 }, drive, { minutes: 5 }, drive, { minutes: 60 }]
  const phone = await startInTruck('08:00', legs, { start, services })
  const { id: tripId } = await server.office.dispatchTrip({ driver_email: demoDriver.email })
  const driver = { ...phone, ...follow(phone), services, server, office: server.office, tripId }
  // The trip was dispatched after the phone had started, so it gets into the queue only with this
  // download. Tests rely on it being there.
  await driver.act(forceSync([DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS]))
  return driver
}

/** Starts a phone whose driver is on the way to the first stop of a trip. */
async function startOnTheRoad() {
  const driver = await startWithTrip()
  await driver.act(startTrip(driver.getQueue()[0]))
  // These are the tasks before the first drive. Completing them without starting them first is
  // enough to get to `startDriving`.
  for (const task of ['task-1', 'task-2']) await driver.act(completeTask(task))
  await driver.act(startDriving())
  // The truck left at 8:05, so it is now between the start and the first stop.
  await driver.advanceTimeTo('08:07')
  return driver
}

type Phone = Pick<Awaited<ReturnType<typeof startAgain>>, 'dispatch' | 'getState' | 'mapping'>

/**
 * Takes any phone, because a restarted one has a new store. The helpers read the state at each
 * call, so they can be destructured once and used throughout a test.
 */
const follow = ({ dispatch, getState, mapping }: Phone) => ({
  act: <T>(action: AsyncAction<T>) => runTimersUntil(dispatch(action)),
  getQueue: () => getState().tripWorkflow.tripQueue.map(({ id }) => id!),
  getStops: () => [...getState().tripWorkflow.geofencedWaypointIds],
  getTrip: () => getState().tripWorkflow.activeWorkflow,
  /** Returns the name of the stop that the driver is being guided to. */
  getGoal: () =>
    getState().mapping.isNavigating ? mapping.sdk.scene.get().routes[0]?.stops.at(-1)?.name : null,
})

/**
 * Leaves out the IDs that an event doesn't have: a task at a stop gives "TASK_COMPLETED task-4
 * wp-1", and one before the first stop gives "TASK_COMPLETED task-1".
 */
const describeEvent = (event: { type: string; task_id?: unknown; waypoint_id?: unknown }) =>
  [event.type, event.task_id, event.waypoint_id].filter(Boolean).join(' ')

test('a trip guides the driver from stop to stop, and the office receives each step', async () => {
  const phone = await startWithTrip()
  const { act, getGoal, getStops, getState, getTrip, office, advanceTimeTo, server, tripId } = phone
  // Stays in place for the whole test, to count below how often the route limits were announced.
  const say = vi.spyOn(speech, 'say')
  await act(startTrip(phone.getQueue()[0]))
  await act(startTask('task-1'))
  await act(completeTripConfigTask('task-1', { name: 'Trip Configuration', responses: {} }))
  await act(startTask('task-2'))
  await act(completeTask('task-2'))
  await advanceTime({ seconds: 1 })
  // The route of the first drive is already calculated, but this is only an estimate. Guidance
  // waits for `startDriving`.
  expect(getTrip()!.progress!.steps[1]).toMatchObject({ route: { routeError: null } })
  expect(getGoal()).toBe(null)

  await act(startDriving())
  await advanceTime({ seconds: 1 })
  expect([getGoal(), getStops()]).toEqual(['Bluestem Warehouse', []])
  expect(getState().mapping.areRouteLimitsShown).toBe(true)
  // Hides the limits as a driver would. If the second drive of the same trip announced them again,
  // they would be back at 8:17.
  await act(async ({ dispatch }) => dispatch(showRouteLimits(false)))
  await advanceTimeTo('08:10:10')
  // Ten seconds after the truck has stopped, it is within the geofence of the first stop. That
  // alone doesn't end the guidance: the goal stays until `arriveAtDestination`.
  expect([getGoal(), getStops()]).toEqual(['Bluestem Warehouse', ['wp-1']])
  await act(arriveAtDestination())
  for (const task of ['task-4', 'task-5']) {
    await act(startTask(task))
    await act(completeTask(task, { name: 'Form', responses: {} }))
  }
  expect([getGoal(), getState().tripWorkflow.activeTaskId]).toEqual([null, null])
  await act(startDriving())

  // Continue offline, with a phone that is restarted along the way.
  const answer = server.answer.bind(server)
  // Makes each request fail from here on, until the original method is put back near the end of
  // the test.
  server.answer = async () => {
    throw new Error('there is no network')
  }
  await advanceTimeTo('08:17')
  expect([getGoal(), getStops()]).toEqual(['Cold Creek Grocers', []])
  expect(getState().mapping.areRouteLimitsShown).toBe(false)
  // `warnedTrip` in `tripNavigationTask` remembers the trip, so its second drive starts without
  // another warning.
  expect(say.mock.calls.filter(([text]) => text.includes(routeLimits))).toHaveLength(1)
  await phone.end()
  // The restarted phone gets the same module and services, so the backend still can't be reached.
  // The trip has to come from what the phone stored itself.
  const again = await startAgain(phone, phone.module, phone.services)
  const later = follow(again)
  await again.advanceTimeTo('08:18')
  // The new navigation task has no memory of a guided route, so it has to find from the stored
  // trip that the driver is on the second drive.
  expect(later.getGoal()).toBe('Cold Creek Grocers')
  await again.advanceTimeTo('08:21')
  expect(later.getStops()).toEqual([])
  await later.act(arriveAtDestination())
  await later.act(completeTask('task-7', { name: 'Empty', responses: {} }))
  // This task is deliberately left open, to check that the end of the trip also closes it.
  await later.act(startTask('report-weight'))
  await later.act(endTrip())
  expect(later.getTrip()!.status).toBe('COMPLETED')
  expect(again.getState().tripWorkflow.activeTaskId).toBe(null)
  server.answer = answer
  const { id: nextId } = await office.dispatchTrip({ driver_email: demoDriver.email })
  // The completed trip is still the active one up to here. The sync delivers the events from the
  // offline part, after which the phone lets go of the trip, and it also brings the next trip.
  await later.act(forceSync())
  expect(later.getTrip()).toBe(null)
  const [next] = again.getState().tripWorkflow.tripQueue
  expect(next!.remoteId).toBe(nextId)
  await later.act(startTrip(next!.id!))
  expect(later.getTrip()!.remoteId).toBe(nextId)

  // The list is exact, so it also shows that events recorded offline arrive in order and only once
  // despite the restart. Starting a task sends nothing, which is why "report-weight" is missing. A
  // route start names the stop that the truck leaves, so the first has none.
  expect(server.db.trips.get(tripId)!.events.map(describeEvent)).toEqual([
    'TRIP_STARTED',
    'TASK_COMPLETED task-1',
    'TASK_COMPLETED task-2',
    'ROUTE_STARTED',
    'ROUTE_COMPLETED wp-1',
    'TASK_COMPLETED task-4 wp-1',
    'TASK_COMPLETED task-5 wp-1',
    'ROUTE_STARTED wp-1',
    'ROUTE_COMPLETED wp-2',
    'TASK_COMPLETED task-7 wp-2',
    'TRIP_COMPLETED',
  ])
})

test('guidance to a place of their own does not keep drivers from their trip', async () => {
  const { act, getGoal, getQueue } = await startWithTrip()
  // This guidance has nothing to do with the trip. The navigation is already busy when the trip's
  // first drive begins, and has to change its goal.
  await act(startNavigation([drives.trip.start, { ...kansasCity, name: 'Diner' }]))
  expect(getGoal()).toBe('Diner')
  await act(startTrip(getQueue()[0]))
  for (const task of ['task-1', 'task-2']) await act(completeTask(task))
  await act(startDriving())
  await advanceTime({ seconds: 1 })
  expect(getGoal()).toBe('Bluestem Warehouse')
})

test('guidance switches to a stop that is added while driving, and ends with the trip', async () => {
  const { act, getGoal, getTrip, office, advanceTimeTo, tripId } = await startOnTheRoad()
  expect(getGoal()).toBe('Bluestem Warehouse')
  await advanceTimeTo('08:10:10')
  await act(arriveAtDestination())
  for (const task of ['task-4', 'task-5']) await act(completeTask(task))
  await act(startDriving())
  await advanceTimeTo('08:16')
  expect(getGoal()).toBe('Cold Creek Grocers')

  // The simulated office puts a new stop before the one that the driver is heading for. The phone
  // knows nothing of it until the next line.
  await office.changeTrip({ id: tripId })
  await act(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await advanceTime({ seconds: 1 })
  expect(getGoal()).toBe('Halfway Fuel')
  await act(autoArriveAtDestination())
  await advanceTime({ seconds: 1 })
  // The guidance must not go straight on to Cold Creek Grocers after an arrival. It waits until
  // the driver starts the next drive.
  expect(getGoal()).toBe(null)
  await act(startDriving())
  await advanceTime({ seconds: 1 })
  expect(getGoal()).toBe('Cold Creek Grocers')

  await office.cancelTrip({ id: tripId })
  await act(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  // The phone keeps the trip until its latest events have been uploaded.
  await advanceTime({ seconds: 30 })
  // Nobody arrived or ended the trip on the phone. The guidance stops because there is no active
  // trip left to follow.
  expect([getTrip(), getGoal()]).toEqual([null, null])
})

test('the search for a missing route backs off and does not need the disk', async () => {
  const { act, db, getGoal, getQueue, getTrip, mapping, advanceTimeTo } = await startWithTrip()
  const calculate = vi.spyOn(mapping.sdk, 'calculateRoute').mockRejectedValue(new Error('no way'))
  await act(startTrip(getQueue()[0]))
  for (const task of ['task-1', 'task-2']) await act(completeTask(task))
  await act(startDriving())
  // From here on, changes to the stored trips can't be written. The route error must still reach
  // the store, since the backoff and the screen can't wait for the disk.
  await fillDisk(db, 'tripWorkflow', 'UPDATE')
  await advanceTimeTo('08:04')
  expect(getTrip()!.progress!.steps[1]).toMatchObject({ route: { routeError: 'no way' } })
  // With pauses that double from 5 seconds, one command is tried after about 0, 5, 15, 35, 75 and
  // 155 seconds, so six times in four minutes. A constant pause of 5 seconds would give almost
  // fifty. The limit leaves room for the estimate that comes before the drive.
  expect(calculate.mock.calls.length).toBeLessThan(12)
  calculate.mockRestore()
  // By the same count, the next try comes about 315 seconds after the first, so it is due before
  // 8:09. The disk is still full then.
  await advanceTimeTo('08:09')
  expect(getGoal()).toBe('Bluestem Warehouse')
})

test('a carrier that switches trips off ends the guidance', async () => {
  const { dispatch, getGoal, getState } = await startOnTheRoad()
  const carrier = getState().carrier!
  // Only the carrier changes, while the trip and its drive stay as they are. That is why the
  // guidance can come back below without another `startDriving`.
  dispatch({ type: SET_CARRIER, carrier: carrier.clone({ featureFlags: [] }) })
  await advanceTime({ seconds: 10 })
  expect(getGoal()).toBe(null)
  dispatch({ type: SET_CARRIER, carrier })
  await advanceTime({ seconds: 10 })
  expect(getGoal()).toBe('Bluestem Warehouse')
})

test('a logout ends the guidance', async () => {
  const { act, getGoal, getState, mapping } = await startOnTheRoad()
  expect(getGoal()).toBe('Bluestem Warehouse')
  await act(markUserAsLoggedOut())
  // Asks the SDK itself, because `getGoal` returns null as soon as the store says that navigation
  // is off, even if the SDK were still guiding.
  expect(mapping.sdk.scene.get().isGuiding).toBe(false)
  expect([getGoal(), getState().app.fatalError]).toEqual([null, null])
})

test('a trip start that the backend rejects as stale is retried once', async () => {
  const { act, getQueue, getTrip, server, tripId } = await startWithTrip()
  // Only a failure with trips may keep the driver from starting.
  refuse(server, 'document_schemes', 'InternalError')
  const field = 'save_trip_workflow_events'
  const accept = refuse(server, field, 'StaleOperation')
  await expect(act(startTrip(getQueue()[0]))).rejects.toThrow('stale data')
  // A failed start must leave no trace: the trip isn't active, and is still in the queue for
  // another try.
  expect([getTrip(), getQueue().length]).toEqual([null, 1])
  accept()
  let refusals = 1
  // The first request finds 1 > 0 and is refused, the second finds 0 > 0 and is accepted. A start
  // that didn't retry would fail here, as it did above.
  refuse(server, field, 'StaleOperation', () => refusals-- > 0)
  await act(startTrip(getQueue()[0]))
  expect(getTrip()!.hasUnsentEvents).toBe(false)
  expect(server.db.trips.get(tripId)!.events.map(describeEvent)).toEqual(['TRIP_STARTED'])
})

test('a task keeps the truck in which it was started, and a broken form does not open', async () => {
  const { act, dispatch, getQueue, getState, getTrip, module } = await startWithTrip()
  await act(startTrip(getQueue()[0]))
  await act(startTask('task-1'))
  // Remembers the truck now, because `connectedTo` is empty by the time the task is completed.
  const { remoteId } = getState().device.connectedTo!
  module.loseLink(3_600_000)
  // The phone doesn't notice the lost link at once. Without this wait, the task could be completed
  // while the truck still counts as connected.
  while (getState().device.connectedTo) await advanceTime({ seconds: 10 })
  await act(completeTask('task-1'))
  const [done] = getTrip()!.progress!.steps[0].completedEvents
  expect(done).toMatchObject({ taskId: 'task-1', loggerRemoteId: remoteId })
  // Only a task that is already under way can do without a connection. A new one has no truck to
  // belong to.
  await expect(act(startTask('task-2'))).rejects.toThrow('requires vehicle')

  const { config } = getTrip()!
  const [report] = config.tasks.filter(({ type }) => type === 'form')
  // Copies a real form and breaks only its template, so that the missing title is the one reason
  // to refuse it.
  const broken = report!.clone({
    id: 'broken',
    properties: { name: 'Broken', template: '<Form/>' },
  })
  const workflow = getTrip()!.clone({ config: config.clone({ tasks: [broken] }) })
  dispatch({ type: SET_ACTIVE_WORKFLOW, workflow })
  await expect(act(startTask('broken'))).rejects.toThrow('title is required')
  expect(getState().tripWorkflow.activeTaskId).toBe(null)
})

test('an estimate starts where the truck will be by then', async () => {
  const { act, getQueue, getState, mapping, office } = await startWithTrip()
  const { Config1 } = testTripWorkflowConfigs
  for (const name of ['second', 'third']) {
    const waypoints = Config1.waypoints.map(stop =>
      // Only the addresses of the third trip's stops are known.
      stop.clone({ title: `${name} ${stop.id}`, ...(name === 'third' && { location: null }) }),
    )
    const payload = Model.serialize(Config1.clone({ waypoints }))
    await office.dispatchTrip({ driver_email: demoDriver.email, payload })
  }
  await act(startTrip(getQueue()[0]))
  // Lets the navigation task finish its own estimate first. Otherwise, its call could be mistaken
  // for one of those below.
  await advanceTime({ seconds: 1 })
  const addNewRoute = vi.spyOn(mapping.sdk, 'addNewRoute')
  const { activeWorkflow, tripQueue } = getState().tripWorkflow
  const [second, third] = tripQueue
  // Each row has a trip, the index of a drive among its steps, and the place where that drive
  // should begin. A first drive begins at the last stop of the trip before it: the second trip at
  // the end of the active one, and the third at "second wp-2".
  for (const [trip, index, start] of [
    [activeWorkflow, 1, 'current location'],
    [activeWorkflow, 3, 'Bluestem Warehouse'],
    [second, 1, 'Cold Creek Grocers'],
    [third, 1, 'second wp-2'],
    [third, 3, 'third wp-1'],
  ] as const) {
    expect(await act(calculateRouteForStep(trip!, index))).toEqual({})
    expect(addNewRoute.mock.lastCall![0][0].name).toBe(start)
  }
  const steps = getState().tripWorkflow.tripQueue[1].progress!.steps
  expect(steps[3]).toMatchObject({ route: { routeError: null } })
  const changed = third!.clone({ config: third!.config.clone({ version: 9 }) })
  // The config differs from the one in the store, as if the office had changed the trip in the
  // meantime. The caller gets an error instead of a route for an outdated plan.
  expect(await act(calculateRouteForStep(changed, 1))).toEqual({ error: 'workflowChanged' })
})

test('a plan without road restrictions does not inherit those of the previous load', async () => {
  const { act, getQueue, getState, mapping, office } = await startWithTrip()
  const { Config1 } = testTripWorkflowConfigs
  const routes = Config1.routePlan!.routes.map(route => route.clone({ routingProperties: null }))
  const payload = Model.serialize(
    Config1.clone({ routePlan: Config1.routePlan!.clone({ routes }) }),
  )
  await office.dispatchTrip({ driver_email: demoDriver.email, payload })
  await act(startTrip(getQueue()[0]))
  await advanceTime({ seconds: 1 })
  // Stands for what an earlier load with explosives left in the SDK. It comes after the wait, so
  // that the estimate for the active trip can't overwrite it.
  await mapping.sdk.setRoutingProfile('workflow', { hazmatType: 'hazmatTypeExplosive' })
  const setProfile = vi.spyOn(mapping.sdk, 'setRoutingProfile')
  const [next] = getState().tripWorkflow.tripQueue
  expect(await act(calculateRouteForStep(next!, 1))).toEqual({})
  // The profile is written even though the plan has no restrictions. Skipping the call would keep
  // the truck on routes for explosives.
  expect(setProfile.mock.lastCall?.[1]).toEqual({ metric: false })
})
