import { assert } from 'app/core/assert'
import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import type { DriveStep } from 'app/models/trips/tripSteps'
import type { RouteStop } from 'app/services/navigation/roads/route'
import type { State } from 'app/types'
import { getCurrentLocation } from '../mapping/routes'

/** A drive as the navigation takes it. */
interface DrivePlan {
  stops: readonly RouteStop[]
  options: Readonly<Record<string, unknown>> | null
  isFromTruck: boolean
}

/** With null as the start the drive begins where the truck is. Gives null while nobody knows that. */
export function planDrive(
  { routeId, toWaypointId }: DriveStep,
  config: TripWorkflowConfig,
  start: RouteStop | null,
  state: State,
): DrivePlan | null {
  if (!start && state.eld.hrLatitude === null) return null
  const route = config.findRoute(routeId)
  assert(route, `routeId ${routeId} not found`)
  return {
    stops: [start ?? getCurrentLocation(state), getRouteStop(config, toWaypointId)],
    options: route.routingProperties?.toMapBridge() ?? null,
    isFromTruck: !start,
  }
}

export function getRouteStop(config: TripWorkflowConfig, waypointId: string): RouteStop {
  const waypoint = config.findWaypoint(waypointId)
  assert(waypoint, `waypoint ${waypointId} not found`)
  const { latitude, longitude } = waypoint.location ?? {}
  assert(latitude && longitude, `nobody knows where ${waypoint.title || waypointId} is`)
  return { ...waypoint.toMapBridge(), latitude, longitude }
}
