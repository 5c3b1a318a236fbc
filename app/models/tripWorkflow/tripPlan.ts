/*
 * Turns a plan into the steps of a trip: one before the first drive, then a drive and a stop for
 * each route. The tasks of a stop are collected together with their prerequisites, put in order
 * and given blank progress. The flags of a step are derived from its other fields, so a step has
 * to go through assessStep again after a change to its completed tasks, or the flags no longer
 * fit.
 */
import { assert } from 'app/core/assert'
import { remember } from 'app/core/remember'
import type { TripWorkflowConfig } from './TripWorkflowConfig'
import type { TripWorkflowTask } from './TripWorkflowTask'
import { orderTasksByDependencies } from './taskOrder'
import type { StepTasks, TripProgressStep } from './tripSteps'
import { TripStepTypes } from './tripWorkflowConstants'

/** Returns the steps of a trip that hasn't started yet. Throws if the plan has an error. */
export const planTrip = remember((config: TripWorkflowConfig) => {
  const tasks = config.tasks.filter(task => task.displayCategory === 'trip')
  // Routes that lead to the same waypoint twice get the same tasks at both stops.
  const stopTasks = new Map(
    config.waypoints.map(({ id }) => {
      const own = tasks.filter(task => task.atWaypointIds.includes(id))
      // Prerequisites are looked up in the whole plan, so they can also have another category than
      // 'trip'.
      return [id, withPrerequisites(own, config)]
    }),
  )
  const steps: TripProgressStep[] = [
    {
      type: TripStepTypes.PreTrip,
      waypointId: null,
      ...planTasks(tasks.filter(task => task.atWaypointIds.length === 0)),
    },
  ]
  // Each drive leaves from the stop of the drive before it. It is null for the first one, because
  // the trip starts at no waypoint.
  let fromWaypointId: string | null = null
  for (const { id: routeId, toWaypointId } of config.routePlan?.routes ?? []) {
    const atStop = stopTasks.get(toWaypointId ?? '')
    assert(
      toWaypointId !== null && atStop,
      `route ${routeId} has non-existant toWaypointId=${toWaypointId}`,
    )
    // Adding pairs keeps drives at odd indices, each with its stop right behind it: two routes
    // give steps 0 to 4, with drives at 1 and 3.
    steps.push(
      {
        type: TripStepTypes.Drive,
        routeId,
        fromWaypointId,
        toWaypointId,
        reachedDestination: false,
        route: null,
        ...planTasks([]),
      },
      { type: TripStepTypes.Stop, waypointId: toWaypointId, ...planTasks(atStop) },
    )
    fromWaypointId = toWaypointId
  }
  const issues = config.tasks.filter(task => task.displayCategory === 'issue')
  return { steps: steps.map(assessStep), issueTaskIds: issues.map(task => task.id) }
})

/** Updates the fields that show how far the tasks of a step are done. */
export function assessStep<S extends TripProgressStep>(step: S): S {
  const { type, hasBegun, taskIds, requiredTaskIds, completedTaskIds } = step
  const isOpen = (id: string) => !completedTaskIds.has(id)
  // A drive has no tasks, so without this check it would be completed before it has begun.
  const isThere =
    type === TripStepTypes.PreTrip ||
    (hasBegun && (type === TripStepTypes.Stop || step.reachedDestination))
  // If only the first of the tasks a and b is required, and it is done, nextTaskId is b,
  // requiredTasksCompleted is true and isCompleted is false.
  return {
    ...step,
    nextTaskId: taskIds.find(isOpen) ?? null,
    requiredTasksCompleted: isThere && !requiredTaskIds.some(isOpen),
    isCompleted: isThere && !taskIds.some(isOpen),
  }
}

/** Adds all tasks that the stop's own tasks wait for, even if they belong to another stop. */
function withPrerequisites(own: readonly TripWorkflowTask[], config: TripWorkflowConfig) {
  // The loop also goes through the tasks that it adds.
  const tasks = new Set(own)
  for (const { id, afterTaskIds } of tasks) {
    for (const afterId of afterTaskIds) {
      const prerequisite = config.findTask(afterId)
      // Plans from readPlan pass, because it drops dependencies on missing tasks.
      assert(prerequisite, `task ${id} has non-existant dependant task ${afterId}`)
      tasks.add(prerequisite)
    }
  }
  return [...tasks]
}

function planTasks(tasks: readonly TripWorkflowTask[]): StepTasks {
  const ordered = orderTasksByDependencies(tasks)
  return {
    hasBegun: false,
    startedAt: null,
    taskIds: ordered.map(task => task.id),
    requiredTaskIds: ordered.filter(task => task.required).map(task => task.id),
    readyTaskIds: [],
    completedTaskIds: new Set(),
    nextTaskId: null,
    requiredTasksCompleted: false,
    isCompleted: false,
    completedEvents: [],
  }
}
