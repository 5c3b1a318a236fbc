import { withoutPaths } from '../forms/formPhotos'
import { Model, mapTable, Types } from '../RecordBase'

/**
 * One step of a trip, made by the phone or by the back-end. Each event names the one before it, and
 * the trip stands where the chain up to its newest event leads.
 */
export class TripWorkflowEvent extends mapTable({
  name: 'TripWorkflowEvent',
  tableName: 'tripWorkflowEvent',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    tripWorkflowId: Types.INT(),
    /** Identifies the event within its workflow. */
    hash: Types.STR({ required: true }),
    parentHash: Types.STR(),
    /** The end of the other chain that a merge takes in. */
    mergeHash: Types.STR(),
    /** The version of the plan that was in force. */
    configVersion: Types.INT({ required: true }),
    createdAt: Types.DATETIME({ required: true }),
    createdBy: Types.STR(),
    taskId: Types.STR(),
    routeId: Types.STR(),
    waypointId: Types.STR(),
    // Their columns hold text.
    latitude: Types.NUMBER({ deserialize: Number }),
    longitude: Types.NUMBER({ deserialize: Number }),
    loggerRemoteId: Types.STR({ serializedName: 'logger_id' }),
    vehicleRemoteId: Types.STR({ serializedName: 'vehicle_id' }),
    vehicleOdometer: Types.NUMBER(),
    type: Types.STR({ required: true }),
    /** See `tripWorkflowEventProperties`. */
    properties: Types.OBJECT({ default: () => ({}) }),
  },
}) {
  static fromBackend(data: BackendTripWorkflowEvent) {
    const { config, created_by, logger, vehicle, ...event } = data
    return Model.deserialize(
      {
        ...event,
        config_version: config.version,
        // The column allows no null.
        created_by: created_by?.id ?? '',
        logger_id: logger?.id,
        vehicle_id: vehicle?.id,
      },
      TripWorkflowEvent,
    )
  }

  toBackend() {
    const { id, trip_workflow_id, created_by, ...event } = Model.serialize(this)
    return { ...event, properties: withoutPaths(this.properties) }
  }
}

/** An event as the back-end gives it, with all its other fields under their serialised names. */
export interface BackendTripWorkflowEvent {
  config: { version: number }
  created_by?: { id: string } | null
  logger?: { id: string } | null
  vehicle?: { id: string } | null
}
