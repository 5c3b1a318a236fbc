import { isBefore } from 'app/core/time/instant'
import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowConfig } from './TripWorkflowConfig'
import type { TripWorkflowEvent } from './TripWorkflowEvent'
import type { TripWorkflowState } from './TripWorkflowState'
import type { TripOutcome } from './tripOutcome'
import { assessStep, planTrip } from './tripPlan'
import type { DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes, TripWorkflowEventTypes, TripWorkflowStatus } from './tripWorkflowConstants'

/** How far the driver has got on a trip. */
export interface TripProgress {
  /** First the step before the trip, then a drive and a stop for each route. */
  readonly steps: readonly TripProgressStep[]
  /** Null if all steps are done. */
  readonly activeStepIndex: number | null
  /** The drive that the driver is on or can start. */
  readonly readyDriveStepIndex: number | null
  /** The reports that the driver can submit at any time. */
  readonly issueTaskIds: readonly string[]
}

/** Calculates the progress from the plan, the status and the events. Ignores the old progress. */
export function updateWorkflowProgress(workflow: TripWorkflow): TripWorkflow {
  const { config, state, status } = workflow
  const { steps: planned, issueTaskIds } = planTrip(config)
  const steps = [...planned]
  let index = 0
  if (state && (status === TripWorkflowStatus.Active || status === TripWorkflowStatus.Completed)) {
    for (; index < steps.length; index++) {
      steps[index] = followStep(steps, index, state, config)
      if (!isPassed(steps, index, state)) break
    }
  }
  const progress: TripProgress = {
    steps: state ? addOtherTasks(steps, state) : steps,
    activeStepIndex: index < steps.length ? index : null,
    readyDriveStepIndex: findReadyDriveIndex(steps, index),
    issueTaskIds,
  }
  return workflow.clone({ progress })
}

type Steps = readonly TripProgressStep[]

function followStep(
  steps: Steps,
  index: number,
  state: TripWorkflowState,
  config: TripWorkflowConfig,
): TripProgressStep {
  const step = steps[index]
  if (step.type === TripStepTypes.Drive) return assessStep(followDrive(step, state))
  const departedAt = getEnd(steps, index, state)
  return assessStep({
    ...step,
    hasBegun: true,
    startedAt: getArrival(steps[index - 1], state),
    ...followTasks(step, departedAt, state, config),
  })
}

function followDrive(step: DriveStep, { outcome }: TripWorkflowState): DriveStep {
  const { routeId, fromWaypointId, toWaypointId } = step
  const route = outcome.routes.get(routeId)
  // If a new plan inserts a stop before the current drive, the drive starts when the driver leaves
  // that stop.
  const startedAt = route ? getDeparture(fromWaypointId, routeId, outcome) : null
  const reachedDestination = Boolean(
    route?.completedAt && outcome.waypoints.get(toWaypointId)?.arrivedAt,
  )
  return { ...step, hasBegun: startedAt !== null, startedAt, reachedDestination }
}

/** Returns when a step started. Goes by the drive, because a trip can visit the same stop twice. */
const getArrival = (drive: TripProgressStep | undefined, { outcome }: TripWorkflowState) =>
  drive?.type === TripStepTypes.Drive
    ? (outcome.routes.get(drive.routeId)?.completedAt ?? null)
    : outcome.startedAt

function followTasks(
  { taskIds, requiredTaskIds, waypointId }: Exclude<TripProgressStep, DriveStep>,
  departedAt: Temporal.Instant | null,
  state: TripWorkflowState,
  config: TripWorkflowConfig,
) {
  const events = taskIds.flatMap(id => state.findTaskEvent(id, waypointId) ?? [])
  const inTime = events.filter(event => !departedAt || !isBefore(departedAt, event.createdAt))
  // Optional tasks that were done after the departure belong to the drive. If a required one is
  // missing, a new plan has led the driver back to this stop, and all tasks count here.
  const wasDone = requiredTaskIds.every(id => inTime.some(event => event.taskId === id))
  const completedEvents = wasDone ? inTime : events
  const completedTaskIds = new Set(completedEvents.map(event => event.taskId!))
  // Tasks of other steps can't be done here, so no task waits for them.
  const isAwaited = (id: string) => taskIds.includes(id) && !state.findTaskEvent(id, waypointId)
  const readyTaskIds = taskIds.filter(
    id => !completedTaskIds.has(id) && !config.findTask(id)!.afterTaskIds.some(isAwaited),
  )
  return { completedEvents, completedTaskIds, readyTaskIds }
}

/** Returns true if the step is complete, or if the driver has left only optional tasks undone. */
const isPassed = (steps: Steps, index: number, state: TripWorkflowState) =>
  steps[index].isCompleted ||
  (steps[index].requiredTasksCompleted && getEnd(steps, index, state) !== null)

/** Returns when the driver left the stop, even if the plan has another next stop by now. */
function getEnd(steps: Steps, index: number, { outcome }: TripWorkflowState) {
  const step = steps[index]
  const next = steps[index + 1]
  if (step.type === TripStepTypes.Drive) return null
  const routeId = next?.type === TripStepTypes.Drive ? next.routeId : null
  return getDeparture(step.waypointId, routeId, outcome)
}

/**
 * Returns when the driver left this stop on this route. If that isn't known, returns when the
 * driver last left the stop.
 */
const getDeparture = (
  waypointId: string | null,
  routeId: string | null,
  { routes, waypoints }: TripOutcome,
) =>
  routes.get(routeId ?? '')?.departures.get(waypointId) ??
  waypoints.get(waypointId)?.departedAt ??
  null

function findReadyDriveIndex(steps: Steps, activeIndex: number) {
  const [active, next] = steps.slice(activeIndex)
  if (active?.type === TripStepTypes.Drive) return activeIndex
  return active?.requiredTasksCompleted && next ? activeIndex + 1 : null
}

/** Adds reports, and tasks done after their own step, to the step that was in progress then. */
function addOtherTasks(steps: Steps, state: TripWorkflowState): Steps {
  const placed = new Set(steps.flatMap(step => step.completedEvents))
  const starts = steps.map(step => step.startedAt?.epochMilliseconds ?? Infinity)
  const added = steps.map((): TripWorkflowEvent[] => [])
  for (const event of state.events.values()) {
    if (!isTaskEvent(event) || placed.has(event)) continue
    const time = event.createdAt.epochMilliseconds
    added[starts.findLastIndex(start => start <= time)]?.push(event)
  }
  return steps.map((step, index) => {
    const events = [...step.completedEvents, ...added[index]]
    return events.length > 0 ? { ...step, completedEvents: events.sort(byTime) } : step
  })
}

const isTaskEvent = ({ type }: TripWorkflowEvent) =>
  type === TripWorkflowEventTypes.TASK_COMPLETED || type === TripWorkflowEventTypes.TASK_SKIPPED

const byTime = (a: TripWorkflowEvent, b: TripWorkflowEvent) =>
  a.createdAt.epochMilliseconds - b.createdAt.epochMilliseconds
