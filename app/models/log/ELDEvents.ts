import { defineSubtypes, Model, Types } from '../RecordBase'
import { EventRecordStatus, EventType } from './eldEventCodes'

const common = {
  /** The driver's ELD events are numbered consecutively. */
  sequenceNo: Types.INT(),
  eventType: Types.INT(),
  eventCode: Types.INT({ required: true }),
  eventDateTime: Types.DATETIME({ serializedName: 'event_time', required: true }),
  eventRecordStatus: Types.INT({ default: EventRecordStatus.Active }),
  eventRecordOrigin: Types.INT({ serializedName: 'event_origin' }),
  /** The IDs of the user who made the event, and of the vehicle, in the daily log's lists. */
  originUserInstanceId: Types.STR(),
  vehicleInstanceId: Types.STR(),
  /** The number of the event that this one is an edited or assigned copy of. */
  sourceSequenceNo: Types.INT(),
  /** True if the event was recorded while no driver was identified. */
  isUnidentified: Types.BOOL({ default: false }),
}

const location = {
  /** Degrees, or a letter if there is no position. */
  latitude: Types.NUMBER_OR_STRING(),
  longitude: Types.NUMBER_OR_STRING(),
  locationDescription: Types.STR(),
  dxSinceLastFix: Types.NUMBER(),
}

const trip = {
  tripVehicleMiles: Types.NUMBER(),
  tripEngineHours: Types.NUMBER(),
  malfunctionIndicatorStatus: Types.BOOL(),
  diagnosticIndicatorStatus: Types.BOOL(),
  annotation: Types.STR(),
  ...location,
}

const totals = {
  totalVehicleMiles: Types.NUMBER(),
  totalEngineHours: Types.NUMBER(),
}

const signature = { signatureData: Types.STR() }
const malfunction = { malfunctionDiagnosticCode: Types.STR() }

/** The fields with the vehicle's readings and position at the time of an event. */
export const readingNames = [
  'totalVehicleMiles',
  'totalEngineHours',
  'tripVehicleMiles',
  'tripEngineHours',
  'latitude',
  'longitude',
  'locationDescription',
  'dxSinceLastFix',
] as const

/** An event as defined by the federal ELD rule. */
export class ELDEvent extends Model.createType({
  name: 'ELDEvent',
  snakeCase: true,
  polymorphicOn: 'eventType',
  fields: { ...common, ...trip, ...totals, ...signature, ...malfunction },
}) {
  get isActiveForDriver() {
    return this.eventRecordStatus === EventRecordStatus.Active && !this.isUnidentified
  }
}

export class DutyStatusChange extends Model.createSubtype(ELDEvent, {
  name: 'DutyStatusChange',
  value: EventType.DutyStatusChange,
  fields: { ...common, ...trip, ...totals },
}) {}

export class IntermediateLog extends Model.createSubtype(ELDEvent, {
  name: 'IntermediateLog',
  value: EventType.IntermediateLog,
  fields: { ...common, ...trip, ...totals },
}) {}

export class UseTypeChange extends Model.createSubtype(ELDEvent, {
  name: 'UseTypeChange',
  value: EventType.UseTypeChange,
  fields: { ...common, ...trip },
}) {}

export class DriverCertification extends Model.createSubtype(ELDEvent, {
  name: 'DriverCertification',
  value: EventType.DriverCertification,
  fields: { ...common, ...signature },
}) {}

export class DriverLoginLogout extends Model.createSubtype(ELDEvent, {
  name: 'DriverLoginLogout',
  value: EventType.DriverLoginLogout,
  fields: { ...common, ...totals },
}) {}

export class EngineStartStop extends Model.createSubtype(ELDEvent, {
  name: 'EngineStartStop',
  value: EventType.EngineStartStop,
  fields: { ...common, ...totals, ...location },
}) {}

export class Malfunction extends Model.createSubtype(ELDEvent, {
  name: 'Malfunction',
  value: EventType.Malfunction,
  fields: { ...common, ...totals, ...malfunction },
}) {}

defineSubtypes(ELDEvent, [
  DutyStatusChange,
  IntermediateLog,
  UseTypeChange,
  DriverCertification,
  DriverLoginLogout,
  EngineStartStop,
  Malfunction,
])
