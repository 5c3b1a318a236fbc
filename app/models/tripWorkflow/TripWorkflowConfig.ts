/*
 * Describes a trip's plan: its stops, its tasks and the routes between the stops. `fromBackend`
 * merges the version with the payload and lets the model build the nested records. The find
 * methods then look up parts of the plan by id, such as those that events and steps refer to, and
 * return undefined if the plan has no such part.
 */
import { Model, Types } from '../RecordBase'
import { TripWorkflowRoutingProperties } from './TripWorkflowRoutingProperties'
import { TripWorkflowTask } from './TripWorkflowTask'
import { TripWorkflowWaypoint } from './TripWorkflowWaypoint'

export class TripWorkflowRoute extends Model.createType({
  name: 'TripWorkflowRoute',
  snakeCase: true,
  fields: {
    id: Types.STR({ required: true }),
    toWaypointId: Types.STR(),
    routingProperties: Types.MODEL(TripWorkflowRoutingProperties),
  },
}) {}

export class TripWorkflowRoutePlan extends Model.createType({
  name: 'TripWorkflowRoutePlan',
  fields: {
    /** In the order of driving. */
    routes: Types.LISTOF(TripWorkflowRoute),
  },
}) {}

/** The carrier's plan for a trip. A changed plan has a new version. */
export class TripWorkflowConfig extends Model.createType({
  name: 'TripWorkflowConfig',
  snakeCase: true,
  fields: {
    version: Types.INT({ required: true }),
    routePlan: Types.MODEL(TripWorkflowRoutePlan),
    waypoints: Types.LISTOF(TripWorkflowWaypoint),
    tasks: Types.LISTOF(TripWorkflowTask),
    /** Values that forms can fill in automatically. */
    context: Types.OBJECT(),
  },
}) {
  static fromBackend({ version, payload }: BackendTripWorkflowConfig) {
    // The payload is spread last, so a version inside it wins: version 3 with a payload of version
    // 4 gives 4.
    return Model.deserialize({ version, ...payload }, TripWorkflowConfig)
  }

  findTask(id: string) {
    return this.tasks.find(task => task.id === id)
  }
  findWaypoint(id: string) {
    return this.waypoints.find(waypoint => waypoint.id === id)
  }
  findRoute(id: string) {
    // A plan can lack a route plan, and then no route is found.
    return this.routePlan?.routes.find(route => route.id === id)
  }
}

export interface BackendTripWorkflowConfig {
  version: number
  payload: object
}
