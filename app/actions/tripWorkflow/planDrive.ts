import { assert } from 'app/core/assert'
import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { TripWorkflowRoutingProperties } from 'app/models/tripWorkflow/TripWorkflowRoutingProperties'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import type { PlannedStop } from 'app/services/navigation/types'
import type { State } from 'app/types'
import { getCurrentLocation } from '../mapping/routes'

/** A drive as the navigation takes it. */
interface DrivePlan {
  stops: readonly PlannedStop[]
  options: Readonly<Record<string, unknown>>
  isFromTruck: boolean
}

/** With null as the start the drive begins where the truck is. Gives null while nobody knows that. */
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
    // Without any, the navigation would keep those of the last drive.
    options: (route.routingProperties ?? new TripWorkflowRoutingProperties()).toMapBridge(),
    isFromTruck: !start,
  }
}

export function getPlannedStop(config: TripWorkflowConfig, waypointId: string): PlannedStop {
  const waypoint = config.findWaypoint(waypointId)
  assert(waypoint, `waypoint ${waypointId} not found`)
  return waypoint.toMapBridge()
}
