import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowTask } from './TripWorkflowTask'
import type { DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes, TripWorkflowEventTypes } from './tripWorkflowConstants'

export type Phase = 'past' | 'current' | 'ahead'

/** A step as the driver sees it in the list. */
export interface ShownStep {
  step: TripProgressStep
  index: number
  phase: Phase
  /** The trip hasn't started yet. */
  isPending: boolean
  isLast: boolean
  isReadyDrive: boolean
}

/** Returns all steps of a waiting trip. For a trip in progress, past steps are optional. */
export function listSteps(
  { progress }: TripWorkflow,
  { isPending, showsPast }: { isPending: boolean; showsPast: boolean },
): readonly ShownStep[] {
  if (!progress) return []
  const { steps, activeStepIndex, readyDriveStepIndex } = progress
  const last = steps.length - 1
  const current = isPending ? 0 : (activeStepIndex ?? last)
  const shown = steps.map(
    (step, index): ShownStep => ({
      step,
      index,
      phase: index < current ? 'past' : index > current ? 'ahead' : 'current',
      isPending,
      isLast: index === last,
      isReadyDrive: !isPending && index === readyDriveStepIndex,
    }),
  )
  return isPending || showsPast ? shown : shown.slice(current)
}

/** A line in the list of a step: one of the plan's tasks, or the start or end of the trip. */
export interface TaskLine {
  key: string
  title: string
  task: TripWorkflowTask | typeof START_TRIP | typeof END_TRIP
  isCompleted: boolean
  isHighlighted: boolean
  /** The text on the button. Null if the driver can't do the task now. */
  buttonText: string | null
}

export const START_TRIP = '__start_trip__'
export const END_TRIP = '__end_trip__'

/** Returns the open tasks of a step, after the completed ones if these are to be shown. */
export function listTasks(
  { config }: TripWorkflow,
  { step, phase, isPending, isLast }: ShownStep,
  { showsCompleted, activeTaskId }: { showsCompleted: boolean; activeTaskId: string | null },
): readonly TaskLine[] {
  const { type, taskIds, completedTaskIds, readyTaskIds, nextTaskId } = step
  const isStart = type === TripStepTypes.PreTrip
  // A trip without stops ends in its first step.
  const isEnd = isLast && !(isStart && isPending)
  const nextId = nextTaskId ?? (isEnd ? END_TRIP : null)

  const describe = (task: TaskLine['task'], key?: string): TaskLine => {
    const id = typeof task === 'string' ? task : task.id
    const isCompleted = key !== undefined
    const isReady =
      task === START_TRIP
        ? isPending
        : task === END_TRIP
          ? step.requiredTasksCompleted
          : readyTaskIds.includes(id)
    const canStart = !isCompleted && isReady && id !== activeTaskId && phase !== 'past'
    return {
      key: key ?? id,
      title: typeof task === 'string' ? titles[task] : (task.title ?? ''),
      task,
      isCompleted,
      isHighlighted:
        !isCompleted && phase === 'current' && id === (isStart && isPending ? START_TRIP : nextId),
      buttonText: canStart ? getButtonText(task) : null,
    }
  }
  const open = taskIds
    .filter(id => !completedTaskIds.has(id))
    .flatMap(id => config.findTask(id) ?? [])
    .map(task => describe(task))
  const done = step.completedEvents.flatMap(({ hash, taskId, type }) => {
    const task = config.findTask(taskId ?? '')
    const isDone = type === TripWorkflowEventTypes.TASK_COMPLETED
    return task && isDone ? describe(task, hash) : []
  })
  return [
    ...(isStart && isPending ? [describe(START_TRIP)] : []),
    ...(isStart && !isPending && showsCompleted ? [describe(START_TRIP, START_TRIP)] : []),
    ...(showsCompleted ? done : []),
    ...open,
    ...(isEnd ? [describe(END_TRIP)] : []),
  ]
}

const titles = { [START_TRIP]: 'Start Trip', [END_TRIP]: 'End Trip' }

function getButtonText(task: TaskLine['task']) {
  if (task === START_TRIP) return 'START TRIP'
  if (task === END_TRIP) return 'END TRIP'
  return task.required ? 'START' : 'OPTIONAL'
}

export type DriveControl = 'START DRIVING' | 'COMPLETE DRIVE' | 'ARRIVED'

/** Returns the button for a drive. Without a map, there is no guidance: only the arrival counts. */
export function chooseDriveControl(
  { step, isReadyDrive }: ShownStep & { step: DriveStep },
  { isNear, isMapUsable }: { isNear: boolean; isMapUsable: boolean },
): DriveControl | null {
  if (!isReadyDrive) return null
  if (step.hasBegun) return 'ARRIVED'
  if (isNear) return 'COMPLETE DRIVE'
  return isMapUsable ? 'START DRIVING' : 'ARRIVED'
}
