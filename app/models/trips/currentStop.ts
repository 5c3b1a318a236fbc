import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowWaypoint } from './TripWorkflowWaypoint'
import { TripWorkflowStatus } from './tripWorkflowConstants'

/** Whether the driver is on a trip: its end or the default workflow may still have the slot. */
export const isOnTrip = (workflow: TripWorkflow | null): workflow is TripWorkflow =>
  workflow !== null && !workflow.isDefault && workflow.status === TripWorkflowStatus.Active

/** The stop at which the driver is, unless the driver is on the way or on no trip. */
export function findCurrentStop(workflow: TripWorkflow | null): TripWorkflowWaypoint | null {
  if (!isOnTrip(workflow)) return null
  const { steps = [], activeStepIndex = null } = workflow.progress ?? {}
  const step = steps[activeStepIndex ?? -1]
  return (step?.type === 'stop' && workflow.config.findWaypoint(step.waypointId)) || null
}
