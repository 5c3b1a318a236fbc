import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowWaypoint } from './TripWorkflowWaypoint'
import type { TripProgress } from './tripProgress'
import type { DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes, TripWorkflowStatus } from './tripWorkflowConstants'

/** Whether the driver is on a trip: its end or the default workflow may still have the slot. */
export const isOnTrip = (workflow: TripWorkflow | null): workflow is TripWorkflow =>
  workflow !== null && !workflow.isDefault && workflow.status === TripWorkflowStatus.Active

/** Null when all steps are done, or when the driver is on no trip. */
export function findCurrentStep(workflow: TripWorkflow | null): TripProgressStep | null {
  const progress = isOnTrip(workflow) ? workflow.progress : null
  return progress?.steps[progress.activeStepIndex ?? -1] ?? null
}

/** The stop at which the driver is, unless the driver is on the way or on no trip. */
export function findCurrentStop(workflow: TripWorkflow | null): TripWorkflowWaypoint | null {
  const step = findCurrentStep(workflow)
  return (
    (step?.type === TripStepTypes.Stop && workflow!.config.findWaypoint(step.waypointId)) || null
  )
}

/** Where a task belongs, whatever becomes of the trip while the driver is at work. */
export interface TaskOrigin {
  readonly workflowId: number | null
  /** None for a task that is no stop's. */
  readonly waypointId: string | null
}

/** Of a task that the driver begins now. After the last step that is still at the last stop. */
export function getTaskOrigin({ id, isDefault, progress }: TripWorkflow): TaskOrigin {
  const step = isDefault ? null : progress?.steps.at(progress.activeStepIndex ?? -1)
  return { workflowId: id, waypointId: step?.type === TripStepTypes.Stop ? step.waypointId : null }
}

/** The drive that the driver has begun and not ended; guidance leads along it. */
export function findDriveUnderWay(workflow: TripWorkflow | null): DriveStep | null {
  const step = findCurrentStep(workflow)
  return step?.type === TripStepTypes.Drive && step.hasBegun ? step : null
}

/** The drive on to which a new plan sends a driver who is on the road already. */
export function findChangedDrive(workflow: TripWorkflow | null): DriveStep | null {
  const step = findCurrentStep(workflow)
  if (step?.type !== TripStepTypes.Drive || step.hasBegun) return null
  return workflow!.state?.outcome.waypoints.get(step.fromWaypointId)?.isOnTheRoad ? step : null
}

/** The drive that the driver is on or may begin. */
export function findReadyDrive(progress: TripProgress | null): DriveStep | null {
  const step = progress?.steps[progress.readyDriveStepIndex ?? -1]
  return step?.type === TripStepTypes.Drive ? step : null
}
