import { assert } from 'app/core/assert'
import { remember } from 'app/core/remember'
import type { TripWorkflowConfig } from './TripWorkflowConfig'
import type { TripWorkflowEvent } from './TripWorkflowEvent'
import type { TripWorkflowTask } from './TripWorkflowTask'
import { orderTasksByDependencies } from './taskOrder'
import { TripStepTypes } from './tripWorkflowConstants'

export type TripProgressStep = PreTripStep | DriveStep | StopStep

/** What has to be done before the trip. */
export interface PreTripStep extends StepTasks {
  readonly type: typeof TripStepTypes.PreTrip
  readonly waypointId: null
}

export interface StopStep extends StepTasks {
  readonly type: typeof TripStepTypes.Stop
  readonly waypointId: string
}

export interface DriveStep extends StepTasks {
  readonly type: typeof TripStepTypes.Drive
  readonly routeId: string
  /** Null for the first drive. */
  readonly fromWaypointId: string | null
  readonly toWaypointId: string
  readonly reachedDestination: boolean
  /** What a calculation gave; only trips in the store have it. */
  readonly route: DriveRoute | null
}

/** Of the way that a drive will take, or why there is none. */
export interface DriveRoute {
  /** In seconds. */
  readonly totalTravelDuration: number | null
  /** In metres. */
  readonly totalTravelDistance: number | null
  readonly routeError: string | null
}

interface StepTasks {
  readonly hasBegun: boolean
  readonly startedAt: Temporal.Instant | null
  /** In working order; a drive has none. */
  readonly taskIds: readonly string[]
  readonly requiredTaskIds: readonly string[]
  /** Those that can be done now. */
  readonly readyTaskIds: readonly string[]
  /** Done or skipped. */
  readonly completedTaskIds: ReadonlySet<string>
  /** The first in working order that is still to do. */
  readonly nextTaskId: string | null
  readonly requiredTasksCompleted: boolean
  readonly isCompleted: boolean
  /** Everything that was done or skipped during the step, oldest first. */
  readonly completedEvents: readonly TripWorkflowEvent[]
}

/** The steps of a trip that has not begun. Fails when the plan has a fault. */
export const planTrip = remember((config: TripWorkflowConfig) => {
  const tasks = config.tasks.filter(task => task.displayCategory === 'trip')
  const stopTasks = new Map(
    config.waypoints.map(({ id }) => {
      const own = tasks.filter(task => task.atWaypointIds.includes(id))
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
  let fromWaypointId: string | null = null
  for (const { id: routeId, toWaypointId } of config.routePlan?.routes ?? []) {
    const atStop = stopTasks.get(toWaypointId ?? '')
    assert(
      toWaypointId !== null && atStop,
      `route ${routeId} has non-existant toWaypointId=${toWaypointId}`,
    )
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

/** Tells how far the tasks of a step are done. */
export function assessStep<S extends TripProgressStep>(step: S): S {
  const { type, hasBegun, taskIds, requiredTaskIds, completedTaskIds } = step
  const isOpen = (id: string) => !completedTaskIds.has(id)
  const isThere =
    type === TripStepTypes.PreTrip ||
    (hasBegun && (type === TripStepTypes.Stop || step.reachedDestination))
  return {
    ...step,
    nextTaskId: taskIds.find(isOpen) ?? null,
    requiredTasksCompleted: isThere && !requiredTaskIds.some(isOpen),
    isCompleted: isThere && !taskIds.some(isOpen),
  }
}

/** A stop also asks for whatever its tasks must follow, even where that belongs elsewhere. */
function withPrerequisites(own: readonly TripWorkflowTask[], config: TripWorkflowConfig) {
  // It grows while it is walked.
  const tasks = new Set(own)
  for (const { id, afterTaskIds } of tasks) {
    for (const afterId of afterTaskIds) {
      const prerequisite = config.findTask(afterId)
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
