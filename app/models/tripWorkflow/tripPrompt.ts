import { findReadyDrive } from './currentStep'
import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowConfig } from './TripWorkflowConfig'
import type { TripWorkflowTask } from './TripWorkflowTask'
import type { DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes, TripTaskTypes } from './tripWorkflowConstants'

const { EndTrip, Form, NewTrip, PreTripDVIR, StartDriving, TripConfiguration } = TripTaskTypes

/** What the dashboard asks the driver to do next. */
export type TripPrompt =
  | { type: typeof NewTrip | typeof EndTrip }
  | { type: typeof StartDriving; drive: DriveStep; leavesTasks: boolean }
  | { type: TaskPromptType; task: TripWorkflowTask }

export type TaskPromptType = (typeof taskPrompts)[keyof typeof taskPrompts]

const taskPrompts = { trip_config: TripConfiguration, dvir: PreTripDVIR, form: Form } as const

export function chooseTripPrompt(
  /** The trip in progress. */
  trip: TripWorkflow | null,
  /** True if another trip is waiting. */
  hasQueue: boolean,
  /** The task to offer at the current stop. */
  task: TripWorkflowTask | null,
): TripPrompt | null {
  if (!trip?.progress) return hasQueue ? { type: NewTrip } : null
  const { activeStepIndex, steps } = trip.progress
  if (activeStepIndex === null) return { type: EndTrip }
  const drive = findReadyDrive(trip.progress)
  if (drive) {
    const { type, isCompleted } = steps[activeStepIndex]
    const leavesTasks = type !== TripStepTypes.Drive && !isCompleted
    return drive.hasBegun ? null : { type: StartDriving, drive, leavesTasks }
  }
  // Also offer a task of an unknown type. Otherwise, the driver would be stuck without knowing why.
  return task && { type: taskPrompts[task.type as keyof typeof taskPrompts] ?? Form, task }
}

/**
 * Returns the next task at the stop. An optional task that was already offered isn't offered again
 * once the driver has done a later one.
 */
export function findTaskToOffer(
  { taskIds, readyTaskIds, completedTaskIds }: TripProgressStep,
  config: TripWorkflowConfig,
  offeredIds: ReadonlySet<string>,
): TripWorkflowTask | null {
  const lastDone = taskIds.findLastIndex(id => completedTaskIds.has(id))
  const id = taskIds.find(
    (id, index) =>
      readyTaskIds.includes(id) &&
      (index > lastDone || config.findTask(id)?.required || !offeredIds.has(id)),
  )
  return config.findTask(id ?? '') ?? null
}
