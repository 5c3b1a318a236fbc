import { defineSubtypes, Model, Types } from '../RecordBase'
import { EventRecordStatus, EventType } from './eldEventCodes'

const common = {
  /** Counts the driver's ELD events. */
  sequenceNo: Types.INT(),
  eventType: Types.INT(),
  eventCode: Types.INT({ required: true }),
  eventDateTime: Types.DATETIME({ serializedName: 'event_time', required: true }),
  eventRecordStatus: Types.INT({ default: EventRecordStatus.Active }),
  eventRecordOrigin: Types.INT({ serializedName: 'event_origin' }),
  /** Who made it, and with which vehicle: entries of the daily log. */
  originUserInstanceId: Types.STR(),
  vehicleInstanceId: Types.STR(),
  /** The event of which this is an edited or assigned copy. */
  sourceSequenceNo: Types.INT(),
  /** Recorded while no driver was identified. */
  isUnidentified: Types.BOOL({ default: false }),
}

const location = {
  /** Degrees, or the letter that stands in place of a position. */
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

/** What is known of the vehicle at that moment. */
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

/** An event as the ELD rule defines it. */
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
