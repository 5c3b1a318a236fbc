/*
 * Extends an open log book with a driver who has a remote id and an active, started trip. Changes
 * to the active trip's events go through `updateActiveTripWorkflow`, and `getTrip` reads the
 * outcome from the store. Events are told apart by the hashes that the test chooses.
 */
import { SET_USER, USER_RESET } from 'app/actions/profile/types'
import { loadTrips, updateActiveTripWorkflow } from 'app/actions/tripWorkflow'
import { TripWorkflow, type TripWorkflowEvent } from 'app/models/ModelRegistry'
import { TripWorkflowDriver } from 'app/models/tripWorkflow/TripWorkflow'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { TripStarted } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import { saveUser } from 'app/services/localStorage/accounts'
import { saveTripWorkflow } from 'app/services/localStorage/tripWorkflows'
import { testTripWorkflowConfigs } from '../testForms'
import type { DriverAction } from './driverActions'
import { openLogBook } from './logBook'

/** Opens a store and a database with a driver who has started a trip with the plan `Config1`. */
export async function openTrip(values: Partial<TripWorkflow> = {}) {
  const book = await openLogBook()
  const { db, dispatch, getState } = book
  // Trips name their drivers by remote id, so the user needs one before the first trip is created.
  const user = await db.dispatch(saveUser(getState().user!.clone({ remoteId: 'driver-1' })))
  dispatch({ type: SET_USER, user })
  // The given values come last and win over the defaults, so a test can save a trip with another
  // status.
  const saveTrip = (values: Partial<TripWorkflow>) => {
    const { carrierId, remoteId } = user
    const drivers = [new TripWorkflowDriver({ remoteId })]
    const { Config1: config } = testTripWorkflowConfigs
    const trip = new TripWorkflow({ carrierId, drivers, config, status: 'ACCEPTED', ...values })
    return db.dispatch(saveTripWorkflow(trip))
  }
  const trip = await saveTrip(values)
  await dispatch(
    updateActiveTripWorkflow(updater => {
      // No trip is active yet, so the updater needs the saved one before it can add an event.
      updater.workflow = trip
      const properties = new TripStarted({ config: trip.config })
      updater.addTripEvent({ type: TripWorkflowEventTypes.TRIP_STARTED, hash: 'E1', properties })
      // The backend already has the start when the phone saves it.
      updater.updateRemoteEventHash('E1')
    }),
  )
  const getTrip = () => getState().tripWorkflow.activeWorkflow!
  return {
    ...book,
    saveTrip,
    getTrip,
    // The hash is set after the action is spread, so it replaces one that the action may bring
    // along.
    record: (hash: string, action: DriverAction) =>
      dispatch(updateActiveTripWorkflow(updater => updater.addTripEvent({ ...action, hash }))),
    /** Merges events like a download. */
    merge: (head: string, events: readonly TripWorkflowEvent[]) =>
      dispatch(updateActiveTripWorkflow(updater => updater.mergeWithRemoteEvents(events, head))),
    /** Marks events as sent like an upload. */
    markSent: (head: string) =>
      dispatch(updateActiveTripWorkflow(updater => updater.updateRemoteEventHash(head))),
    getUnsent: () => getTrip().unsentEvents,
    /** Loads the trips from the database again. */
    async reload() {
      // The reset comes first, so that the trips come from the database and not from memory.
      // Loading them needs the user again.
      dispatch({ type: USER_RESET })
      dispatch({ type: SET_USER, user })
      await dispatch(loadTrips())
    },
  }
}
