/*
 * Defines the entries of the sequence from which a driver's logs are built. The common values are
 * columns of one table, whose `type` column selects the class of an entry. What differs between
 * the kinds sits in `payload`: an untyped object in the base class, a typed one in the subclasses.
 * The subclasses are connected to the base class by the call at the end.
 */
import { defineSubtypes, Model, mapTable, payloadTypes, Types } from '../RecordBase'
import {
  currentReadings,
  DailyLogCarrier,
  DailyLogDriver,
  initialReadings,
  personFields,
  vehicleFields,
} from './DailyLogParts'
import { EventTypes } from './dailyLogConstants'
import { ELDEvent } from './ELDEvents'
import { headerEdits } from './headerEdits'
import { violationFields } from './Violation'

const eventFields = {
  id: Types.ID(),
  userId: Types.INT(),
  /** The date of the log that the event changes. */
  date: Types.DATE({ required: true }),
  /**
   * The driver's events are numbered consecutively. Applied in this order, they produce the logs.
   */
  sequenceNo: Types.INT(),
  /** The change request that caused the event, if any. */
  changeRequestId: Types.STR(),
  createdAt: Types.DATETIME({ default: () => Temporal.Now.instant() }),
  appBuildNumber: Types.INT(),
  type: Types.STR(),
}

/** One change to a driver's daily logs. */
export class DailyLogEvent extends mapTable({
  name: 'DailyLogEvent',
  tableName: 'dailyLogEvent',
  snakeCase: true,
  polymorphicOn: 'type',
  fields: { ...eventFields, payload: Types.OBJECT<unknown>() },
}) {
  toBackend() {
    // The keys are in snake case after serialization, hence `user_id`. It and the row's own `id`
    // are left out of the result; the other fields stay.
    const { id, user_id, ...data } = Model.serialize(this)
    return data
  }
}

const defineKind = payloadTypes(DailyLogEvent, eventFields)

export class InitLog extends defineKind(EventTypes.INIT_LOG, {
  carrier: Types.MODEL(DailyLogCarrier, { required: true }),
  driver: Types.MODEL(DailyLogDriver, { required: true }),
}) {}

export class EditHeaderFields extends defineKind(EventTypes.EDIT_HEADER_FIELDS, headerEdits) {}

export class AddUser extends defineKind(EventTypes.ADD_USER, {
  instanceId: Types.STR(),
  role: Types.STR(),
  ...personFields,
}) {}

export class AddVehicle extends defineKind(EventTypes.ADD_VEHICLE, {
  instanceId: Types.STR(),
  ...vehicleFields,
  ...initialReadings,
  connectionStartTime: Types.DATETIME(),
}) {}

/**
 * Adds what `AddVehicle` can't know yet. The payloads of the two together have exactly the fields
 * of a `DailyLogVehicle`.
 */
export class DisconnectVehicle extends defineKind(EventTypes.DISCONNECT_VEHICLE, {
  instanceId: Types.STR(),
  ...currentReadings,
  connectionEndTime: Types.DATETIME(),
}) {}

/**
 * Declared without `defineKind` because the payload is a model with subtypes of its own: `type`
 * selects this class, and `eventType` inside the payload selects the class of the ELD event.
 */
export class AddEldEvent extends Model.createSubtype(DailyLogEvent, {
  name: 'AddEldEvent',
  value: EventTypes.ADD_ELD_EVENT,
  fields: { ...eventFields, payload: Types.MODEL(ELDEvent, { required: true }) },
}) {}

/**
 * Two numberings meet here: the payload's `sequenceNo` counts ELD events, the one outside it
 * counts daily log events. Entry 40 may thus change the status of ELD event 12.
 */
export class EditEldEventStatus extends defineKind(EventTypes.EDIT_ELD_EVENT_STATUS, {
  /** The number of the ELD event. */
  sequenceNo: Types.INT({ required: true }),
  eventStatus: Types.INT({ required: true }),
}) {}

export class CloseChangeRequest extends defineKind(EventTypes.CLOSE_CHANGE_REQUEST, {
  status: Types.STR(),
  responseComment: Types.STR({ serializedName: 'comment' }),
}) {}

export class AddLock extends defineKind(EventTypes.ADD_LOCK, {
  instanceId: Types.STR(),
  startTime: Types.DATETIME(),
  endTime: Types.DATETIME(),
  headerFields: Types.LISTOF(Types.STR()),
  reason: Types.STR(),
  properties: Types.OBJECT(),
}) {}

export class UpdateLockProperties extends defineKind(EventTypes.UPDATE_LOCK_PROPERTIES, {
  instanceId: Types.STR(),
  properties: Types.OBJECT(),
}) {}

export class ReleaseLock extends defineKind(EventTypes.RELEASE_LOCK, {
  instanceId: Types.STR(),
}) {}

export class MigrateDailyLog extends defineKind(EventTypes.MIGRATE_DAILY_LOG, {
  migrationType: Types.STR(),
}) {}

export class AddViolation extends defineKind(EventTypes.ADD_VIOLATION, violationFields) {}

/**
 * Carries `isCleared`, which `AddViolation` lacks, and the end time, which is null while a
 * violation continues.
 */
export class UpdateViolation extends defineKind(EventTypes.UPDATE_VIOLATION, {
  instanceId: Types.STR(),
  endTime: Types.DATETIME(),
  isCleared: Types.BOOL(),
}) {}

// Has to follow the class declarations, since a class can't be read before its declaration has
// run.
defineSubtypes(DailyLogEvent, [
  InitLog,
  EditHeaderFields,
  AddUser,
  AddVehicle,
  DisconnectVehicle,
  AddEldEvent,
  EditEldEventStatus,
  CloseChangeRequest,
  AddLock,
  UpdateLockProperties,
  ReleaseLock,
  MigrateDailyLog,
  AddViolation,
  UpdateViolation,
])
