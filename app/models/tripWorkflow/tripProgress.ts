import { isBefore } from 'app/core/time/instant'
import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowConfig } from './TripWorkflowConfig'
import type { TripWorkflowEvent } from './TripWorkflowEvent'
import type { TripWorkflowState } from './TripWorkflowState'
import type { TripOutcome } from './tripOutcome'
import { assessStep, planTrip } from './tripPlan'
import type { DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes, TripWorkflowEventTypes, TripWorkflowStatus } from './tripWorkflowConstants'

/** Where a trip stands. */
export interface TripProgress {
  /** First the step before the trip, then a drive and a stop for each route. */
  readonly steps: readonly TripProgressStep[]
  /** Null when all of them are done. */
  readonly activeStepIndex: number | null
  /** The drive that the driver is on or may begin. */
  readonly readyDriveStepIndex: number | null
  /** What the driver can report at any time. */
  readonly issueTaskIds: readonly string[]
}

/** Works the progress out anew, from nothing but plan, status and events. */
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
  // A new plan may put a stop before a drive that was under way: it begins when that stop is left.
  const startedAt = route ? getDeparture(fromWaypointId, routeId, outcome) : null
  const reachedDestination = Boolean(
    route?.completedAt && outcome.waypoints.get(toWaypointId)?.arrivedAt,
  )
  return { ...step, hasBegun: startedAt !== null, startedAt, reachedDestination }
}

/** A trip can come to the same stop twice, so that the drive there counts. */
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
  // What could wait and was done on the road belongs to the drive, unless a new plan has led back here.
  const wasDone = requiredTaskIds.every(id => inTime.some(event => event.taskId === id))
  const completedEvents = wasDone ? inTime : events
  const completedTaskIds = new Set(completedEvents.map(event => event.taskId!))
  // What another step lists can't be done here.
  const isAwaited = (id: string) => taskIds.includes(id) && !state.findTaskEvent(id, waypointId)
  const readyTaskIds = taskIds.filter(
    id => !completedTaskIds.has(id) && !config.findTask(id)!.afterTaskIds.some(isAwaited),
  )
  return { completedEvents, completedTaskIds, readyTaskIds }
}

/** Open tasks that aren't required stay behind when the driver leaves. */
const isPassed = (steps: Steps, index: number, state: TripWorkflowState) =>
  steps[index].isCompleted ||
  (steps[index].requiredTasksCompleted && getEnd(steps, index, state) !== null)

/** When the driver went on, be it to another stop than the plan has now. */
function getEnd(steps: Steps, index: number, { outcome }: TripWorkflowState) {
  const step = steps[index]
  const next = steps[index + 1]
  if (step.type === TripStepTypes.Drive) return null
  const routeId = next?.type === TripStepTypes.Drive ? next.routeId : null
  return getDeparture(step.waypointId, routeId, outcome)
}

/** The last one by any route counts where none is known by this one. */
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

/** Reports, and tasks done after their own step, belong to the step that was under way. */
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
