import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowWaypoint } from './TripWorkflowWaypoint'
import type { TripProgress } from './tripProgress'
import type { DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes, TripWorkflowStatus } from './tripWorkflowConstants'

/** Returns true for a trip in progress, but not for one that has ended or the default workflow. */
export const isOnTrip = (workflow: TripWorkflow | null): workflow is TripWorkflow =>
  workflow !== null && !workflow.isDefault && workflow.status === TripWorkflowStatus.Active

/** Returns null if all steps are done, or if the driver isn't on a trip. */
export function findCurrentStep(workflow: TripWorkflow | null): TripProgressStep | null {
  const progress = isOnTrip(workflow) ? workflow.progress : null
  return progress?.steps[progress.activeStepIndex ?? -1] ?? null
}

/** Returns the stop where the driver is. Null while driving, or if the driver isn't on a trip. */
export function findCurrentStop(workflow: TripWorkflow | null): TripWorkflowWaypoint | null {
  const step = findCurrentStep(workflow)
  return (
    (step?.type === TripStepTypes.Stop && workflow!.config.findWaypoint(step.waypointId)) || null
  )
}

/** The trip and the stop that a task belongs to, whatever happens to the trip in the meantime. */
export interface TaskOrigin {
  readonly workflowId: number | null
  /** Null for a task that doesn't belong to a stop. */
  readonly waypointId: string | null
}

/** Returns the origin of a task that starts now. After the last step, it's still the last stop. */
export function getTaskOrigin({ id, isDefault, progress }: TripWorkflow): TaskOrigin {
  const step = isDefault ? null : progress?.steps.at(progress.activeStepIndex ?? -1)
  return { workflowId: id, waypointId: step?.type === TripStepTypes.Stop ? step.waypointId : null }
}

/** Returns the drive that the driver has started but not ended. Navigation follows this drive. */
export function findDriveUnderWay(workflow: TripWorkflow | null): DriveStep | null {
  const step = findCurrentStep(workflow)
  return step?.type === TripStepTypes.Drive && step.hasBegun ? step : null
}

/** Returns the next drive if a new plan has changed it while the driver was already on the road. */
export function findChangedDrive(workflow: TripWorkflow | null): DriveStep | null {
  const step = findCurrentStep(workflow)
  if (step?.type !== TripStepTypes.Drive || step.hasBegun) return null
  return workflow!.state?.outcome.waypoints.get(step.fromWaypointId)?.isOnTheRoad ? step : null
}

/** Returns the drive that the driver is on or can start. */
export function findReadyDrive(progress: TripProgress | null): DriveStep | null {
  const step = progress?.steps[progress.readyDriveStepIndex ?? -1]
  return step?.type === TripStepTypes.Drive ? step : null
}
