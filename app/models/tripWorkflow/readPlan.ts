import { assert } from 'app/core/assert'
import { Model } from '../RecordBase'
import {
  type BackendTripWorkflowConfig,
  TripWorkflowConfig,
  TripWorkflowRoutePlan,
} from './TripWorkflowConfig'
import { TripWorkflowTask } from './TripWorkflowTask'
import { TripWorkflowWaypoint } from './TripWorkflowWaypoint'

/** Called with a description of each error in the plan. */
type Note = (fault: string) => void

interface Payload {
  route_plan?: object | null
  waypoints?: unknown
  tasks?: unknown
}

/**
 * Reads as much as possible of the plan that is already in force. It can no longer be rejected, and
 * an error must not cost the driver the rest of the trip. Only the drives all have to be valid.
 * Otherwise, the driver would miss a stop without knowing.
 */
export function readPlan({ version, payload }: BackendTripWorkflowConfig, note: Note) {
  const { route_plan: drives, waypoints, tasks, ...others } = payload as Payload
  const config = readPart({ version, ...others }, TripWorkflowConfig, 'the plan', note)
  assert(config, 'the plan makes no sense')
  const routePlan = drives ? Model.deserialize(drives, TripWorkflowRoutePlan) : null
  const stopIds = new Set(routePlan?.routes.flatMap(route => route.toWaypointId ?? []))
  const plan = config.clone({
    routePlan,
    waypoints: readParts(waypoints, TripWorkflowWaypoint, 'waypoint', note),
    tasks: readParts(tasks, TripWorkflowTask, 'task', note),
  })
  return plan.clone({
    waypoints: [...plan.waypoints, ...nameUnknownStops(plan, stopIds, note)],
    tasks: repairTasks(plan, stopIds, note),
  })
}

type Type<T> = abstract new (values: never) => T

const readParts = <T>(data: unknown, type: Type<T>, name: string, note: Note) =>
  (Array.isArray(data) ? data : []).flatMap(
    (item, index) => readPart(item, type, `${name} ${index + 1}`, note) ?? [],
  )

function readPart<T>(data: unknown, type: Type<T>, name: string, note: Note) {
  const { record, damaged } = Model.deserializePart(Object(data), type)
  if (!record) note(`${name} makes no sense`)
  else if (damaged.length > 0) note(`${name} makes no sense in ${damaged}`)
  return record
}

/** Creates the stops that the plan lacks, so that the driver still gets the tasks there. */
const nameUnknownStops = (config: TripWorkflowConfig, stopIds: ReadonlySet<string>, note: Note) =>
  Array.from(stopIds)
    .filter(id => !config.findWaypoint(id))
    .map(id => {
      note(`nothing is known of waypoint ${id}`)
      return new TripWorkflowWaypoint({ id })
    })

/** Removes repeated tasks, and dependencies on tasks that are missing or wait for each other. */
function repairTasks(config: TripWorkflowConfig, stopIds: ReadonlySet<string>, note: Note) {
  const awaited = new Map<string, readonly string[]>()
  const waitsFor = (id: string, other: string) => {
    // The loop also goes through the tasks that it adds.
    const found = new Set([id])
    for (const next of found) for (const before of awaited.get(next) ?? []) found.add(before)
    return found.has(other)
  }
  return config.tasks.flatMap(task => {
    const { id, atWaypointIds } = task
    if (awaited.has(id)) {
      note(`left out a second task ${id}`)
      return []
    }
    if (atWaypointIds.length > 0 && !atWaypointIds.some(stop => stopIds.has(stop)))
      note(`no drive leads to task ${id}`)
    const afterTaskIds = task.afterTaskIds.filter(other => {
      const isSound = config.findTask(other) && !waitsFor(other, id)
      if (!isSound) note(`task ${id} cannot wait for task ${other}`)
      return isSound
    })
    awaited.set(id, afterTaskIds)
    return task.clone({ afterTaskIds })
  })
}
