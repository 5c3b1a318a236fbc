import {
  SET_TASK_FORM_CURRENT_PAGE,
  TASK_ENDED,
  TASK_STARTED,
} from 'app/actions/tripWorkflow/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import { type ActiveForm, turnToPage } from 'app/models/forms/ActiveForm'
import { createDriverReducer } from './createDriverReducer'

export interface TripWorkflowState {
  /** Accepted trips that have not started. */
  tripQueue: readonly object[]
  /** The trip being driven, else the default workflow. */
  activeWorkflow: object | null
  defaultWorkflow: object | null
  /** The waypoints the truck is at. */
  geofencedWaypointIds: ReadonlySet<string>
  activeTaskId: string | null
  /** What the driver fills in for the task at hand. */
  activeForm: ActiveForm | null
  navigationRequested: boolean
}

export const tripWorkflowReducer = createDriverReducer<TripWorkflowState>(
  [
    on(TASK_STARTED, (state, { taskId, activeForm }) => ({
      ...state,
      activeTaskId: taskId,
      activeForm,
    })),
    on(TASK_ENDED, (state, { taskId }) =>
      taskId === state.activeTaskId ? { ...state, activeTaskId: null, activeForm: null } : state,
    ),
    on(SET_TASK_FORM_CURRENT_PAGE, (state, { currentPage }) => {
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
    navigationRequested: false,
  },
)
