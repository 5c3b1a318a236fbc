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
  activeForm: object | null
  navigationRequested: boolean
}

export const tripWorkflowReducer = createDriverReducer<TripWorkflowState>([], {
  tripQueue: [],
  activeWorkflow: null,
  defaultWorkflow: null,
  geofencedWaypointIds: new Set(),
  activeTaskId: null,
  activeForm: null,
  navigationRequested: false,
})
