import type { TripWorkflow } from './TripWorkflow'
import type { DriveRoute, DriveStep, TripProgressStep } from './tripSteps'
import { TripStepTypes } from './tripWorkflowConstants'

/** Sets the calculated route of a drive, unless the trip or its plan has changed since then. */
export function setDriveRoute(
  trip: TripWorkflow,
  calculatedFor: TripWorkflow,
  stepIndex: number,
  route: DriveRoute,
): TripWorkflow {
  return hasSamePlan(trip, calculatedFor)
    ? changeDrives(trip, (drive, index) => (index === stepIndex ? route : drive.route))
    : trip
}

/** Copies the calculated routes from the previous copy of a trip, if the plan is still the same. */
export function keepDriveRoutes(trip: TripWorkflow, last: TripWorkflow): TripWorkflow {
  if (trip === last || !hasSamePlan(trip, last)) return trip
  return changeDrives(trip, (drive, index) => {
    const known = last.progress?.steps[index]
    return drive.route ?? (known?.type === TripStepTypes.Drive ? known.route : null)
  })
}

const hasSamePlan = (trip: TripWorkflow, other: TripWorkflow) =>
  trip.id === other.id && trip.config.version === other.config.version

function changeDrives(
  trip: TripWorkflow,
  getRoute: (drive: DriveStep, index: number) => DriveRoute | null,
) {
  const { progress } = trip
  if (!progress) return trip
  const steps = progress.steps.map((step, index): TripProgressStep => {
    if (step.type !== TripStepTypes.Drive) return step
    const route = getRoute(step, index)
    return route === step.route ? step : { ...step, route }
  })
  return trip.clone({ progress: { ...progress, steps } })
}
