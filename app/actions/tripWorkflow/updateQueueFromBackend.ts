/*
 * Brings the stored queue in line with the backend's list inside one database transaction, and
 * then puts the sorted result into the store. Trips are matched by `remoteId`, so a known trip
 * keeps its local id, and even its object if nothing changed. Trips that have already started are
 * skipped, and queued trips missing from the list are unlinked from the driver.
 */
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import {
  findTripWorkflowByRemoteId,
  saveTripWorkflow,
  unlinkTripWorkflow,
} from 'app/services/localStorage/tripWorkflows'
import type { AsyncAction } from 'app/types'
import { setTripQueue } from './loadTrips'

const logger = getLogger('app.actions.tripWorkflow')

/** Replaces the trips that are waiting for the driver with these ones from the backend. */
export const updateQueueFromBackend =
  (accepted: readonly TripWorkflow[]): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    // Read before waiting for the transaction, so the rows belong to the driver who was logged in
    // at the call. Both must be present.
    const { carrier, user } = getState()
    const update: StorageOperation<TripWorkflow[]> = async tx => {
      // Read inside the transaction, because an earlier one may have changed the queue during the
      // wait.
      const { tripQueue } = getState().tripWorkflow
      const trips: TripWorkflow[] = []
      for (const trip of accepted) {
        const known = tripQueue.find(({ remoteId }) => remoteId === trip.remoteId)
        const saved = await tx.dispatch(saveTrip(trip.clone({ carrierId: carrier!.id }), known))
        if (saved) trips.push(saved)
      }
      // With A and B in the queue and B and C in the list, B keeps its id, C is added and A is
      // unlinked here.
      for (const { id, remoteId } of tripQueue) {
        if (trips.some(trip => trip.id === id)) continue
        logger.info(`workflow=${id} remoteId=${remoteId} no longer waits for the driver`)
        await tx.dispatch(unlinkTripWorkflow(user!.id!, id!))
      }
      // Trips with the same start keep the backend's order, since sorting is stable.
      return trips.sort((a, b) => getStartMs(a) - getStartMs(b))
    }
    await db.dispatch(update, {
      onSuccess: async trips => {
        const { tripWorkflow, user: present } = getState()
        const { tripQueue } = tripWorkflow
        // Comparing objects is enough because `saveTrip` returns the known object for an unchanged
        // trip. Without the length check, a list that lost its last trip would count as the same.
        const isSame =
          trips.length === tripQueue.length && trips.every((trip, i) => trip === tripQueue[i])
        // Another driver may have logged in meanwhile and must not get these trips.
        if (!isSame && present?.id === user!.id) dispatch(setTripQueue(trips))
      },
    })
  }

/** Returns the same object if the trip hasn't changed, or null if it has already started. */
function saveTrip(trip: TripWorkflow, known?: TripWorkflow): StorageOperation<TripWorkflow | null> {
  return async tx => {
    if (known) {
      // Takes over the local id, by which the caller later recognizes that the queued trip is
      // still wanted.
      const next = trip.clone({ id: known.id })
      return next.equals(known) ? known : tx.dispatch(saveTripWorkflow(next, known))
    }
    // A trip outside the queue may still have a row. Its id is reused, so the trip isn't stored
    // under a second one.
    const stored = await tx.dispatch(findTripWorkflowByRemoteId(trip.carrierId!, trip.remoteId!))
    // The list may have been requested before the trip was started.
    if (stored?.localEventHash) return null
    return tx.dispatch(saveTripWorkflow(trip.clone({ id: stored?.id })))
  }
}

/**
 * A trip without a start time counts as 0 and therefore comes first.
 */
const getStartMs = ({ shouldStartAt }: TripWorkflow) => shouldStartAt?.epochMilliseconds ?? 0
