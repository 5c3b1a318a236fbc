import { Model, Types } from '../RecordBase'

/** Something the driver does before a trip or at a stop. */
export class TripWorkflowTask extends Model.createType({
  name: 'TripWorkflowTask',
  snakeCase: true,
  fields: {
    id: Types.STR({ required: true }),
    skipGroup: Types.STR(),
    /** Its step is not complete without it. */
    required: Types.BOOL(),
    unique: Types.LISTOF(Types.STR()),
    onEvents: Types.LISTOF(Types.STR()),
    afterTaskIds: Types.LISTOF(Types.STR()),
    /** Empty for a task of the whole trip. */
    atWaypointIds: Types.LISTOF(Types.STR()),
    title: Types.STR(),
    description: Types.STR(),
    icon: Types.STR(),
    /** "trip" for a part of the trip's steps, "issue" for a form that may be filed at any time. */
    displayCategory: Types.STR(),
    /** The position is recorded with it. */
    requiresLocation: Types.BOOL(),
    /** The vehicle and its ELD module are recorded with it. */
    requiresVehicle: Types.BOOL(),
    /** "form", "dvir" or "trip_config". */
    type: Types.STR(),
    /** What the type needs: a form's description, or the values of one of the types below. */
    properties: Types.OBJECT(),
  },
}) {}

/** Asks for a vehicle inspection. */
export class TripWorkflowDVIR extends Model.createType({
  name: 'TripWorkflowDVIR',
  snakeCase: true,
  fields: { formName: Types.STR(), uneditableFields: Types.LISTOF(Types.STR()) },
}) {
  static fromConfig(properties: object) {
    return Model.deserialize(properties, TripWorkflowDVIR)
  }
}

/** Asks for the parts of the log's header that a trip needs. */
export class TripWorkflowTripConfig extends Model.createType({
  name: 'TripWorkflowTripConfig',
  snakeCase: true,
  fields: {
    formName: Types.STR(),
    /** What begins empty instead of with the log's values. */
    resetFields: Types.LISTOF(Types.STR()),
  },
}) {
  static fromConfig(properties: object) {
    return Model.deserialize(properties, TripWorkflowTripConfig)
  }
}
