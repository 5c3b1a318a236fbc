/*
 * Spoils a valid plan one value at a time and checks what is left of it. Each damaged payload goes
 * through readPlan, is stored and loaded again, and is then planned by planTrip, so a fault that
 * appears only after a restart is found too.
 */
import { Model } from 'app/models/RecordBase'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { expect, test } from 'vitest'
import { readPlan } from './readPlan'
import { TripWorkflowConfig } from './TripWorkflowConfig'
import { planTrip } from './tripPlan'

/**
 * readPlan takes the version separately from the payload.
 */
const { version: _, ...payload } = Model.serialize(testTripWorkflowConfigs.Config1)

/** Returns the tasks of the plan as they are after a restart, and the errors that were found. */
function readTasks(data: object) {
  const faults: string[] = []
  const config = readPlan({ version: 1, payload: data }, fault => faults.push(fault))
  const stored = JSON.parse(JSON.stringify(Model.serialize(config)))
  const { steps } = planTrip(Model.deserialize(stored, TripWorkflowConfig))
  return { ids: steps.flatMap(step => step.taskIds), faults }
}

/**
 * Returns the paths of all values in the data, except in forms, which are only read when opened.
 */
const listPaths = (data: unknown): string[][] =>
  Object.entries(data ?? {}).flatMap(([key, value]) =>
    key === 'properties'
      ? []
      : [[key], ...(typeof value === 'object' ? listPaths(value) : []).map(path => [key, ...path])],
  )

function spoil(data: object, [key, ...rest]: string[], value: unknown): object {
  const part = (data as Record<string, object>)[key]
  const changed = { ...data, [key]: rest.length > 0 ? spoil(part, rest, value) : value }
  // Spreading a list gives an object with its indices as keys. This makes it a list again, so that
  // only the chosen value is wrong.
  return Array.isArray(data) ? Object.values(changed) : changed
}

test('an invalid value in a plan costs at most the task that it belongs to', () => {
  const { ids: all } = readTasks(payload)
  const { waypoints, tasks } = payload
  // The first path is the task list itself, and spoiling that would lose every task. The waypoint
  // list may be spoiled as a whole, because readPlan recreates the stops that the drives lead to.
  const paths = [...listPaths({ waypoints }), ...listPaths({ tasks }).slice(1)]
  const losses = paths.flatMap(path =>
    [null, 5, 'none', {}, [null], ['none']].map(value => {
      const { ids } = readTasks(spoil(payload, path, value))
      // For a path such as tasks, 2, title, only the third task may get lost.
      const own = path[0] === 'tasks' ? (tasks as { id: string }[])[Number(path[1])].id : null
      return all.filter(id => id !== own && !ids.includes(id))
    }),
  )
  // Without this, the next check would also pass if no paths were found.
  expect(losses.length).toBeGreaterThan(1000)
  expect(losses.flat()).toEqual([])
})

test('values that were left out of a plan are reported', () => {
  const path = ['waypoints', '0', 'max_arrival_at']
  expect(readTasks(spoil(payload, path, 'soon')).faults).toEqual([
    'waypoint 1 makes no sense in max_arrival_at',
  ])
  expect(readTasks(payload).faults).toEqual([])
})

test.each([
  ['id', 'TripWorkflowRoute.id is missing'],
  ['to_waypoint_id', 'route route-1 has non-existant toWaypointId=null'],
])(
  'a plan with a drive that has no %s is rejected, so that the driver misses no stop',
  (key, reason) => {
    // A missing to_waypoint_id gets past readPlan, and planTrip then throws the error that names
    // the route.
    const data = spoil(payload, ['route_plan', 'routes', '0', key], null)
    expect(() => readTasks(data)).toThrow(reason)
  },
)
