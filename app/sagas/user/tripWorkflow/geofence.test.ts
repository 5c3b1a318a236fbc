/*
 * Checks how `geofenceTask` turns truck positions into the stops kept in the store, and how
 * `tripWorkflowTask` recovers when that task fails. The tests run the real task on a simulated
 * clock with a single stop. They move the truck by dispatching positions, and read the stops right
 * after each dispatch.
 */
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { SET_ACTIVE_WORKFLOW } from 'app/actions/tripWorkflow'
import { Model } from 'app/models/RecordBase'
import {
  TripWorkflowWaypoint,
  TripWorkflowWaypointLocation,
} from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { openTrip } from 'simulation/testing/openTrip'
import { expect, onTestFinished, test } from 'vitest'
import { tripWorkflowTask } from '.'

async function startNearYard() {
  startClock('2024-01-15T14:00Z')
  const { dispatch, getState, getTrip, store } = await openTrip()
  const task = store.runSaga(tripWorkflowTask)
  onTestFinished(() => task.cancel())
  const place = { latitude: 41, longitude: -98, radius: '500' }
  const location = Model.deserialize(place, TripWorkflowWaypointLocation)
  const waypoints = [new TripWorkflowWaypoint({ id: 'yard', location })]
  const trip = getTrip().clone({ config: getTrip().config.clone({ waypoints }) })
  const follow = (workflow: typeof trip | null) => dispatch({ type: SET_ACTIVE_WORKFLOW, workflow })
  follow(trip)
  return {
    follow,
    trip,
    isAtYard(hrLatitude: number) {
      dispatch({ type: UPDATE_ELD_LOCATION, hrLatitude, hrLongitude: -98 })
      return getStops().includes('yard')
    },
    getStops,
  }
  function getStops() {
    return [...getState().tripWorkflow.geofencedWaypointIds]
  }
}

test('a truck is at a stop within its radius, and leaves it a hundred feet farther out', async () => {
  const { follow, getStops, isAtYard } = await startNearYard()
  // At about 365,000 feet per degree of latitude, these are roughly 511, 474, 584 and 620 feet
  // from the stop. The limit is 500 feet for arriving and 600 for leaving, so the third still
  // counts.
  const places = [41.0014, 41.0013, 41.0016, 41.0017]
  expect(places.map(isAtYard)).toEqual([false, true, true, false])
  expect(isAtYard(41)).toBe(true)
  follow(null)
  expect(getStops()).toEqual([])
})

test('an invalid trip stops the geofences for a minute, but not the logs', async () => {
  const { follow, isAtYard, trip } = await startNearYard()
  // The task skips a trip while the position is unknown. It has to get as far as the config for
  // the broken trip to fail.
  isAtYard(42)
  follow(trip.clone({ id: 99, config: null as never }))
  follow(trip)
  expect(isAtYard(41)).toBe(false)
  await advanceTime({ minutes: 1 })
  expect(isAtYard(41)).toBe(true)
})
