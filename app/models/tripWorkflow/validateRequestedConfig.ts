/*
 * Tries out a new plan by calculating the progress that the driver would have with it, then
 * compares this with the current progress. Steps that count as passed in the new plan must match
 * the old ones in type and stops. The driver may fall back by one step at most, and only if the
 * step being left hasn't begun.
 */
import { assert } from 'app/core/assert'
import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowEvent } from './TripWorkflowEvent'
import { TripWorkflowState } from './TripWorkflowState'
import { updateWorkflowProgress } from './tripProgress'
import type { TripProgressStep } from './tripSteps'
import { TripStepTypes } from './tripWorkflowConstants'

/**
 * Throws with a reason if the driver can't continue with a new plan. `acceptance` is the event that
 * would accept the plan.
 */
export function validateRequestedConfig(workflow: TripWorkflow, acceptance: TripWorkflowEvent) {
  const { config, progress, state } = workflow
  assert(progress, 'no progress for workflow')
  assert(
    acceptance.configVersion > config.version,
    `version ${acceptance.configVersion} is not newer than version ${config.version}`,
  )
  // `progress` still holds the old plan's steps, while `trial` holds those of the new plan, based
  // on the same events plus the acceptance.
  const trial = updateWorkflowProgress(
    workflow.withState((state ?? TripWorkflowState.empty).commit(acceptance)),
  ).progress!
  const { activeStepIndex, steps } = trial
  if (activeStepIndex === null) return
  // Step 0 is skipped because a plan always starts with the pre-trip step.
  for (let index = 1; index < activeStepIndex; index++) {
    comparePassedSteps(progress.steps[index], steps[index], index)
  }
  // If all steps are done, the driver is past the last one.
  const lastStepIndex = progress.activeStepIndex ?? progress.steps.length
  if (lastStepIndex <= activeStepIndex) return
  // With the old position 3 and the new one 2, the plan passes if drive 3 hasn't begun. From 4
  // back to 2, it fails in any case.
  assert(
    lastStepIndex === activeStepIndex + 1 && !progress.steps[lastStepIndex]?.hasBegun,
    `previously completed step ${activeStepIndex} (${describeStep(steps[activeStepIndex])}) is now incomplete`,
  )
}

function comparePassedSteps(
  last: TripProgressStep | undefined,
  next: TripProgressStep,
  index: number,
) {
  assert(last, `no previous step at index ${index}`)
  assert(last.type === next.type, `mismatched step types at index ${index}`)
  assert(
    describeStep(last) === describeStep(next),
    'reordered waypoints in completed portion of workflow',
  )
}

/**
 * Serves both as the text in messages and as the key for comparing steps. Route ids aren't part of
 * it, so a new plan may change them.
 */
function describeStep(step: TripProgressStep) {
  if (step.type === TripStepTypes.PreTrip) return 'pretrip'
  if (step.type === TripStepTypes.Stop) return `waypoint ${step.waypointId}`
  const { fromWaypointId, toWaypointId } = step
  return fromWaypointId === null
    ? `drive to ${toWaypointId}`
    : `drive ${fromWaypointId} to ${toWaypointId}`
}
