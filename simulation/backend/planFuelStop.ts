/*
 * Reads a trip plan into the app's models, inserts a fuel stop before the final destination and
 * serialises the result. The input plan's other routes and waypoints are kept.
 */
import { assert } from 'app/core/assert'
import { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import {
  TripWorkflowRoute,
  TripWorkflowRoutePlan,
} from 'app/models/tripWorkflow/TripWorkflowConfig'
import {
  TripWorkflowWaypoint,
  TripWorkflowWaypointAddress,
  TripWorkflowWaypointLocation,
} from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import type { TripConfigRow } from './tables'

/** Returns the same trip with a fuel stop halfway along its last drive. */
export function planFuelStop({ version, payload }: Pick<TripConfigRow, 'version' | 'payload'>) {
  const config = TripWorkflowConfig.fromBackend({ version, payload: payload as object })
  const routes = config.routePlan?.routes ?? []
  const last = routes.at(-1)
  assert(last, 'the trip leads nowhere')
  // The last two destinations are the ends of the last drive: latitudes 38 and 40 put the stop at
  // 39. With a single route, only its destination is known, and the stop lands there.
  const ends = routes.slice(-2).map(route => config.findWaypoint(route.toWaypointId!)?.location)
  // Contains the version, so that stops added by successive plans have different IDs, such as
  // "fuel-2" and "fuel-3".
  const id = `fuel-${version}`
  const title = 'Halfway Fuel'
  const stop = new TripWorkflowWaypoint({
    id,
    marker: 'fuel',
    title,
    description: title,
    address: new TripWorkflowWaypointAddress({
      name: title,
      street: '4 Depot Road',
      city: 'Smithville',
      state: 'MO',
      zipcode: '64089',
    }),
    timezone: config.findWaypoint(last.toWaypointId!)?.timezone,
    location: new TripWorkflowWaypointLocation({
      latitude: average(ends.map(end => end?.latitude)),
      longitude: average(ends.map(end => end?.longitude)),
      radius: 500,
    }),
  })
  const { routingProperties } = last
  // Routes to A and B become routes to A, the stop and B. The detour takes over the last route's
  // routing properties.
  const detour = new TripWorkflowRoute({ id: `to-${id}`, toWaypointId: id, routingProperties })
  return Model.serialize(
    config.clone({
      waypoints: [...config.waypoints, stop],
      routePlan: new TripWorkflowRoutePlan({ routes: [...routes.slice(0, -1), detour, last] }),
    }),
  )
}

/**
 * Ignores missing coordinates, so one known end is used as it is. Without any, the result is null.
 */
function average(values: readonly (number | null | undefined)[]) {
  const known = values.filter(value => value != null)
  return known.length > 0 ? known.reduce((a, b) => a + b) / known.length : null
}
