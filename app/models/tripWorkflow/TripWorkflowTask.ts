import { Model, Types } from '../RecordBase'

/** Something that the driver does before a trip or at a stop, or can report at any time. */
export class TripWorkflowTask extends Model.createType({
  name: 'TripWorkflowTask',
  snakeCase: true,
  fields: {
    id: Types.STR({ required: true }),
    skipGroup: Types.STR(),
    /** The trip's step isn't complete without this task. */
    required: Types.BOOL(),
    unique: Types.LISTOF(Types.STR()),
    onEvents: Types.LISTOF(Types.STR()),
    afterTaskIds: Types.LISTOF(Types.STR()),
    /** Empty for a task of the whole trip. */
    atWaypointIds: Types.LISTOF(Types.STR()),
    title: Types.STR(),
    description: Types.STR(),
    icon: Types.STR(),
    /** "trip" for a task in the trip's steps, "issue" for a form that can be sent at any time. */
    displayCategory: Types.STR(),
    /** The position is recorded with the task. */
    requiresLocation: Types.BOOL(),
    /** The vehicle and its ELD module are recorded with the task. */
    requiresVehicle: Types.BOOL(),
    /** "form", "dvir" or "trip_config". */
    type: Types.STR(),
    /** Depends on `type`: the description of a form, or the fields of one of the classes below. */
    properties: Types.OBJECT(),
  },
}) {}

/** The properties of a task that asks for a vehicle inspection. */
export class TripWorkflowDVIR extends Model.createType({
  name: 'TripWorkflowDVIR',
  snakeCase: true,
  fields: { formName: Types.STR(), uneditableFields: Types.LISTOF(Types.STR()) },
}) {
  static fromConfig(properties: object) {
    return Model.deserialize(properties, TripWorkflowDVIR)
  }
}

/** The properties of a task that asks for the parts of the log's header that a trip needs. */
export class TripWorkflowTripConfig extends Model.createType({
  name: 'TripWorkflowTripConfig',
  snakeCase: true,
  fields: {
    formName: Types.STR(),
    /** The fields that start empty instead of with the log's values. */
    resetFields: Types.LISTOF(Types.STR()),
  },
}) {
  static fromConfig(properties: object) {
    return Model.deserialize(properties, TripWorkflowTripConfig)
  }
}
