import type { TripWorkflowEvent } from './TripWorkflowEvent'
import type { TripStepTypes } from './tripWorkflowConstants'

/** A step of a trip, and how far it is done. */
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
  /** The result of the route calculation. Only trips in the store have it. */
  readonly route: DriveRoute | null
}

/** The length of a drive's route, or why there is no route. */
export interface DriveRoute {
  /** In seconds. */
  readonly totalTravelDuration: number | null
  /** In meters. */
  readonly totalTravelDistance: number | null
  readonly routeError: string | null
}

export interface StepTasks {
  readonly hasBegun: boolean
  readonly startedAt: Temporal.Instant | null
  /** In the order in which to do them. Empty for a drive. */
  readonly taskIds: readonly string[]
  readonly requiredTaskIds: readonly string[]
  /** The tasks that the driver can do now. */
  readonly readyTaskIds: readonly string[]
  /** The tasks that were done or skipped. */
  readonly completedTaskIds: ReadonlySet<string>
  /** The first task that isn't done yet. */
  readonly nextTaskId: string | null
  readonly requiredTasksCompleted: boolean
  readonly isCompleted: boolean
  /** Everything that was done or skipped during the step, oldest first. */
  readonly completedEvents: readonly TripWorkflowEvent[]
}
