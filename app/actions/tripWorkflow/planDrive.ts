import { assert } from 'app/core/assert'
import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { TripWorkflowRoutingProperties } from 'app/models/tripWorkflow/TripWorkflowRoutingProperties'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import type { PlannedStop } from 'app/services/navigation/types'
import type { State } from 'app/types'
import { getCurrentLocation } from '../mapping/routes'

/** A drive in the navigation's format. */
interface DrivePlan {
  stops: readonly PlannedStop[]
  options: Readonly<Record<string, unknown>>
  isFromTruck: boolean
}

/**
 * Plans a drive from `start`, or from the truck's position if `start` is null. Returns null if that
 * position is unknown.
 */
export function planDrive(
  { routeId, toWaypointId }: DriveStep,
  config: TripWorkflowConfig,
  start: PlannedStop | null,
  state: State,
): DrivePlan | null {
  if (!start && state.eld.hrLatitude === null) return null
  const route = config.findRoute(routeId)
  assert(route, `routeId ${routeId} not found`)
  return {
    stops: [start ?? getCurrentLocation(state), getPlannedStop(config, toWaypointId)],
    // Without options, the navigation would keep those of the previous drive.
    options: (route.routingProperties ?? new TripWorkflowRoutingProperties()).toMapBridge(),
    isFromTruck: !start,
  }
}

export function getPlannedStop(config: TripWorkflowConfig, waypointId: string): PlannedStop {
  const waypoint = config.findWaypoint(waypointId)
  assert(waypoint, `waypoint ${waypointId} not found`)
  return waypoint.toMapBridge()
}
