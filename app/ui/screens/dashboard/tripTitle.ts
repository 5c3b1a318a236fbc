import { getTripTaskStatusDescription } from 'app/models/tripWorkflow/tripStatus'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import type { State } from 'app/types'

/** Returns the state of the trip in a few words. */
export function getTripTitle(state: State) {
  const { tripQueue, activeTaskId } = state.tripWorkflow
  const trip = getActiveTrip(state)
  const hasTrip = trip !== null || tripQueue.length > 0
  return getTripTaskStatusDescription(trip, hasTrip, activeTaskId).title
}
