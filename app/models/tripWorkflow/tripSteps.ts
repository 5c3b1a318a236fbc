import type { TripWorkflowEvent } from './TripWorkflowEvent'
import type { TripStepTypes } from './tripWorkflowConstants'

/** One of the steps in which a trip is driven, and how far it is done. */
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
  /** What a calculation gave; only trips in the store have it. */
  readonly route: DriveRoute | null
}

/** Of the way that a drive will take, or why there is none. */
export interface DriveRoute {
  /** In seconds. */
  readonly totalTravelDuration: number | null
  /** In metres. */
  readonly totalTravelDistance: number | null
  readonly routeError: string | null
}

export interface StepTasks {
  readonly hasBegun: boolean
  readonly startedAt: Temporal.Instant | null
  /** In working order; a drive has none. */
  readonly taskIds: readonly string[]
  readonly requiredTaskIds: readonly string[]
  /** Those that can be done now. */
  readonly readyTaskIds: readonly string[]
  /** Done or skipped. */
  readonly completedTaskIds: ReadonlySet<string>
  /** The first in working order that is still to do. */
  readonly nextTaskId: string | null
  readonly requiredTasksCompleted: boolean
  readonly isCompleted: boolean
  /** Everything that was done or skipped during the step, oldest first. */
  readonly completedEvents: readonly TripWorkflowEvent[]
}
