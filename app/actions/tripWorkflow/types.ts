/*
 * Names the actions that change the trip state and ties each name to the fields that must
 * accompany it. Action creators and reducers share these constants, so both sides agree on the
 * payload.
 */
import { actionType } from 'app/core/store'
import type { ActiveForm } from 'app/models/forms/ActiveForm'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import type { DriveRoute } from 'app/models/tripWorkflow/tripSteps'

export const SET_TRIPS = actionType<{ trips: readonly TripWorkflow[] }>('tripWorkflow/SET_TRIPS')
/**
 * Has the same payload as `SET_ACTIVE_WORKFLOW`, which lets `publish` dispatch either of them
 * through one parameter.
 */
export const SET_DEFAULT_WORKFLOW = actionType<{ workflow: TripWorkflow | null }>(
  'tripWorkflow/SET_DEFAULT_WORKFLOW',
)
/**
 * The workflow is null once the trip has ended and its events are sent.
 */
export const SET_ACTIVE_WORKFLOW = actionType<{ workflow: TripWorkflow | null }>(
  'tripWorkflow/SET_ACTIVE_WORKFLOW',
)
/** The route that was calculated for a drive, with the trip as it was at that time. */
export const SET_DRIVE_ROUTE = actionType<{
  /**
   * Allows the plan at the time of the calculation to be compared with the current one.
   */
  workflow: TripWorkflow
  /**
   * Position among all steps of the trip's progress, not just among its drives.
   */
  stepIndex: number
  route: DriveRoute
}>('tripWorkflow/SET_DRIVE_ROUTE')
export const GEOFENCE_ENTER = actionType<{ waypointId: string }>('tripWorkflow/GEOFENCE_ENTER')
export const GEOFENCE_LEAVE = actionType<{ waypointId: string }>('tripWorkflow/GEOFENCE_LEAVE')
export const GEOFENCE_CLEAR = actionType('tripWorkflow/GEOFENCE_CLEAR')
export const TASK_STARTED = actionType<{ taskId: string | null; activeForm: ActiveForm | null }>(
  'tripWorkflow/TASK_STARTED',
)
/**
 * Ending a task other than the current one leaves the open form alone.
 */
export const TASK_ENDED = actionType<{ taskId: string | null }>('tripWorkflow/TASK_ENDED')
/**
 * Pages count from 1, and a page beyond the form's last one makes the reducer throw.
 */
export const SET_TASK_FORM_CURRENT_PAGE = actionType<{ currentPage: number }>(
  'tripWorkflow/SET_TASK_FORM_CURRENT_PAGE',
)
