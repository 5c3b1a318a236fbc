import * as types from 'app/actions/tripWorkflow/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import { type ActiveForm, turnToPage } from 'app/models/forms/ActiveForm'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { isOnTrip } from 'app/models/tripWorkflow/currentStep'
import { keepDriveRoutes, setDriveRoute } from 'app/models/tripWorkflow/driveRoutes'
import { createDriverReducer } from './createDriverReducer'

export interface TripWorkflowSlice {
  /** Accepted trips that haven't started, in the order of their planned starts. */
  tripQueue: readonly TripWorkflow[]
  /** The current trip. If there is none, the default workflow. */
  activeWorkflow: TripWorkflow | null
  defaultWorkflow: TripWorkflow | null
  /** The waypoints where the truck is. */
  geofencedWaypointIds: ReadonlySet<string>
  activeTaskId: string | null
  /** The form that the driver is filling in for the current task. */
  activeForm: ActiveForm | null
}

/** Returns the trip that the driver is on, or null. */
export const getActiveTrip = ({
  tripWorkflow: { activeWorkflow },
}: {
  tripWorkflow: TripWorkflowSlice
}) => (isOnTrip(activeWorkflow) ? activeWorkflow : null)

export const tripWorkflowReducer = createDriverReducer<TripWorkflowSlice>(
  [
    on(types.SET_TRIPS, (state, { trips }) => ({
      ...state,
      tripQueue: without(state.activeWorkflow, trips).map(trip => keepRoutes(state, trip)),
    })),
    on(types.SET_DEFAULT_WORKFLOW, (state, { workflow }) => ({
      ...state,
      defaultWorkflow: workflow,
      activeWorkflow:
        state.activeWorkflow && !state.activeWorkflow.isDefault ? state.activeWorkflow : workflow,
    })),
    on(types.SET_ACTIVE_WORKFLOW, (state, { workflow }) => {
      if (!workflow) return { ...state, activeWorkflow: state.defaultWorkflow }
      const activeWorkflow = keepRoutes(state, workflow)
      const defaultWorkflow = workflow.isDefault ? activeWorkflow : state.defaultWorkflow
      const tripQueue = without(workflow, state.tripQueue)
      return { ...state, activeWorkflow, defaultWorkflow, tripQueue }
    }),
    on(types.SET_DRIVE_ROUTE, (state, { workflow, stepIndex, route }) => {
      const set = (trip: TripWorkflow) => setDriveRoute(trip, workflow, stepIndex, route)
      const { activeWorkflow, tripQueue } = state
      return activeWorkflow?.id === workflow.id
        ? { ...state, activeWorkflow: set(activeWorkflow) }
        : { ...state, tripQueue: tripQueue.map(set) }
    }),
    on(types.GEOFENCE_ENTER, (state, { waypointId }) => ({
      ...state,
      geofencedWaypointIds: new Set(state.geofencedWaypointIds).add(waypointId),
    })),
    on(types.GEOFENCE_LEAVE, (state, { waypointId }) => ({
      ...state,
      geofencedWaypointIds: new Set(
        [...state.geofencedWaypointIds].filter(id => id !== waypointId),
      ),
    })),
    on(types.GEOFENCE_CLEAR, state => ({ ...state, geofencedWaypointIds: new Set() })),
    on(types.TASK_STARTED, (state, { taskId, activeForm }) => ({
      ...state,
      activeTaskId: taskId,
      activeForm,
    })),
    on(types.TASK_ENDED, (state, { taskId }) =>
      taskId === state.activeTaskId ? { ...state, activeTaskId: null, activeForm: null } : state,
    ),
    on(types.SET_TASK_FORM_CURRENT_PAGE, (state, { currentPage }) => {
      const { activeForm } = state
      assert(activeForm, 'Cannot set task form current page since there is no active form.')
      return { ...state, activeForm: turnToPage(activeForm, currentPage, 'Task form') }
    }),
  ],
  {
    tripQueue: [],
    activeWorkflow: null,
    defaultWorkflow: null,
    geofencedWaypointIds: new Set(),
    activeTaskId: null,
    activeForm: null,
  },
)

/** Removes a trip that has started, because the queue may have been requested before that. */
const without = (begun: TripWorkflow | null, trips: readonly TripWorkflow[]) =>
  trips.some(trip => trip.id === begun?.id) ? trips.filter(trip => trip.id !== begun?.id) : trips

/** Copies the routes from the previous copy of the trip, because only the store has them. */
function keepRoutes({ activeWorkflow, tripQueue }: TripWorkflowSlice, trip: TripWorkflow) {
  const last = [activeWorkflow, ...tripQueue].find(known => known?.id === trip.id)
  return last ? keepDriveRoutes(trip, last) : trip
}
