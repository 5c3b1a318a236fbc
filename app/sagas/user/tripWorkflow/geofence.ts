import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import {
  GEOFENCE_CLEAR,
  GEOFENCE_ENTER,
  GEOFENCE_LEAVE,
  SET_ACTIVE_WORKFLOW,
  SET_DEFAULT_WORKFLOW,
} from 'app/actions/tripWorkflow/types'
import { getMiles } from 'app/core/sphere'
import { getServices, put, take } from 'app/core/tasks'

const feetPerMile = 5280
/**
 * The extra distance for leaving a stop. Without it, a truck parked on the border would keep
 * arriving and leaving.
 */
const feetToLeave = 100

/** Keeps the store up to date on the trip's stops where the truck is. */
export function* geofenceTask() {
  const { getState } = yield* getServices()
  while (true) {
    yield* take([UPDATE_ELD_LOCATION, SET_ACTIVE_WORKFLOW, SET_DEFAULT_WORKFLOW])
    const { eld, tripWorkflow } = getState()
    const { activeWorkflow, geofencedWaypointIds } = tripWorkflow
    const { hrLatitude: latitude, hrLongitude: longitude } = eld
    if (!activeWorkflow) {
      if (geofencedWaypointIds.size > 0) yield* put({ type: GEOFENCE_CLEAR })
      continue
    }
    if (latitude === null || longitude === null) continue
    const others = new Set(geofencedWaypointIds)
    for (const { id: waypointId, location } of activeWorkflow.config.waypoints) {
      const wasThere = others.delete(waypointId)
      if (!location?.radius) continue
      const feet = location.radius + (wasThere ? feetToLeave : 0)
      const place = { latitude: location.latitude!, longitude: location.longitude! }
      const isThere = getMiles(place, { latitude, longitude }) * feetPerMile <= feet
      if (isThere && !wasThere) yield* put({ type: GEOFENCE_ENTER, waypointId })
      if (!isThere && wasThere) yield* put({ type: GEOFENCE_LEAVE, waypointId })
    }
    for (const waypointId of others) yield* put({ type: GEOFENCE_LEAVE, waypointId })
  }
}
