import { FormResponse } from '../forms/FormResponse'
import { Model, Types } from '../RecordBase'
import { TripWorkflowConfig } from './TripWorkflowConfig'

// The `properties` of trip workflow events, for the types that need more than the common fields.

export class TripStarted extends Model.createType({
  name: 'TripStarted',
  fields: { config: Types.MODEL(TripWorkflowConfig, { required: true }) },
}) {
  static readonly fromProperties = fromProperties
}

export class ConfigAccepted extends Model.createType({
  name: 'ConfigAccepted',
  snakeCase: true,
  fields: {
    /** The version of the plan that this one replaces. */
    sourceVersion: Types.INT(),
    config: Types.MODEL(TripWorkflowConfig, { required: true }),
  },
}) {
  static readonly fromProperties = fromProperties
}

export class ConfigRejected extends Model.createType({
  name: 'ConfigRejected',
  fields: { config: Types.MODEL(TripWorkflowConfig, { required: true }), reason: Types.STR() },
}) {
  static readonly fromProperties = fromProperties
}

/** For a completed task with a form. */
export class Form extends Model.createType({
  name: 'Form',
  fields: { name: Types.STR(), responses: Types.LISTOF(FormResponse) },
}) {
  static readonly fromProperties = fromProperties
}

export class TaskSkipped extends Model.createType({
  name: 'TaskSkipped',
  fields: { reason: Types.STR() },
}) {
  static readonly fromProperties = fromProperties
}

function fromProperties<T>(this: abstract new (values: never) => T, properties: object): T {
  return Model.deserialize(properties, this)
}
