import { withoutPaths } from '../forms/formPhotos'
import { Model, mapTable, Types } from '../RecordBase'

/**
 * Something that happened on a trip, recorded by a phone or by the backend. Each event names the
 * previous one. The chain up to the newest event shows how far the trip has got.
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
    /** For a merge, the last event of the other chain that it joins. */
    mergeHash: Types.STR(),
    /** The version of the plan at the time of the event. */
    configVersion: Types.INT({ required: true }),
    createdAt: Types.DATETIME({ required: true }),
    createdBy: Types.STR(),
    taskId: Types.STR(),
    routeId: Types.STR(),
    waypointId: Types.STR(),
    // The database columns hold text.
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
        // The database column doesn't allow null.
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

/** An event in the form that the backend sends it. All other fields have their serialized names. */
export interface BackendTripWorkflowEvent {
  config: { version: number }
  created_by?: { id: string } | null
  logger?: { id: string } | null
  vehicle?: { id: string } | null
}
