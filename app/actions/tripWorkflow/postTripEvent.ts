import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.actions.tripWorkflow')

/**
 * Sends an event that only counts once the backend has it, and is recorded on the phone afterward.
 * Returns false if the trip has changed in the backend in the meantime. The event then never
 * happened.
 */
export const postTripEvent =
  ({ remoteId }: TripWorkflow, event: TripWorkflowEvent): AsyncAction<boolean> =>
  async ({ backend, getState }) => {
    const accessToken = getAccessToken(getState())
    try {
      await backend.saveTripWorkflowEvents(accessToken, remoteId!, event.hash, [event.toBackend()])
      return true
    } catch (error) {
      if (!BackendError.matchesCode(error, BackendError.StaleOperation)) throw error
      logger.info(`caught stale event type=${event.type} for workflow=${remoteId}`)
      return false
    }
  }
