import { defineSubtypes, Model, mapTable, payloadTypes, Types } from '../RecordBase'
import { ChangeRequestStatus, ChangeRequestTypes } from './changeRequestConstants'
import { initialReadings, vehicleFields } from './DailyLogParts'
import { ELDEvent } from './ELDEvents'
import { headerEdits } from './headerEdits'

/** Who asks for a change. */
export class ChangeRequestUser extends Model.createType({
  name: 'ChangeRequestUser',
  snakeCase: true,
  fields: {
    role: Types.STR(),
    id: Types.STR(),
    firstName: Types.STR(),
    lastName: Types.STR(),
    email: Types.STR(),
  },
}) {
  static fromBackend(data: { role?: string | null }) {
    return Model.deserialize({ ...data, role: data.role || 'MANAGER' }, ChangeRequestUser)
  }
}

const requestFields = {
  id: Types.ID(),
  remoteId: Types.STR(),
  /** Changed here and still to be uploaded. */
  isDirty: Types.BOOL({ serializedName: 'isDirty' }),
  userId: Types.INT(),
  createdAt: Types.DATETIME(),
  /** The log it belongs to, and all logs it changes. */
  date: Types.DATE(),
  affectedDates: Types.LISTOF(Types.DATE(), { default: null }),
  /** The earliest and the latest time it affects. */
  startTime: Types.DATETIME(),
  endTime: Types.DATETIME(),
  /** The daily log event on which it is based. */
  sourceSequenceNo: Types.INT(),
  status: Types.STR({ default: ChangeRequestStatus.PENDING }),
  requestedBy: Types.MODEL(ChangeRequestUser),
  requestComment: Types.STR(),
  /** The driver's answer, or why it was rejected without asking. */
  responseComment: Types.STR(),
  type: Types.STR(),
}

/** A change of a driver's logs that the driver accepts or rejects. */
export class ChangeRequest extends mapTable({
  name: 'ChangeRequest',
  tableName: 'changeRequest',
  snakeCase: true,
  polymorphicOn: 'type',
  fields: { ...requestFields, payload: Types.OBJECT<unknown>() },
}) {
  get isClosed() {
    return closedStatuses.includes(this.status)
  }
}

const closedStatuses: readonly string[] = [
  ChangeRequestStatus.INVALID,
  ChangeRequestStatus.ACCEPTED,
  ChangeRequestStatus.PARTIALLY_ACCEPTED,
  ChangeRequestStatus.REJECTED,
]

/** The vehicle with which the events to assign were recorded. */
export class AssignEldEventsVehicle extends Model.createType({
  name: 'AssignEldEventsVehicle',
  snakeCase: true,
  fields: { ...vehicleFields, ...initialReadings },
}) {
  static fromBackend(data: object) {
    return Model.deserialize(data, AssignEldEventsVehicle)
  }
}

/** Driving that no driver was logged in for. */
const unidentifiedDriving = {
  vehicle: Types.MODEL(AssignEldEventsVehicle),
  /** The events in the driver's log, once they are there. */
  eldEventSeqNos: Types.LISTOF(Types.INT()),
  eldEvents: Types.TRANSIENT<readonly ELDEvent[]>(),
}

const defineKind = payloadTypes(ChangeRequest, requestFields)

export class EditHeaderFields extends defineKind(
  ChangeRequestTypes.EDIT_HEADER_FIELDS,
  headerEdits,
) {}

export class EditEldEvent extends defineKind(ChangeRequestTypes.EDIT_ELD_EVENT, {
  editType: Types.STR(),
  /** The event to edit or delete. */
  sourceEventSeqNo: Types.INT(),
  /** The event as it shall be. */
  eldEvent: Types.MODEL(ELDEvent),
}) {}

export class AssignEldEvents extends defineKind(ChangeRequestTypes.ASSIGN_ELD_EVENTS, {
  vehicle: Types.MODEL(AssignEldEventsVehicle),
  eldEvents: Types.LISTOF(ELDEvent),
}) {}

/** Recorded by this phone. */
export class AssignLocalEldEvents extends defineKind(
  ChangeRequestTypes.ASSIGN_LOCAL_ELD_EVENTS,
  unidentifiedDriving,
) {}

/** Found by the back-end. */
export class AssignUnidentifiedEldEvents extends defineKind(
  ChangeRequestTypes.ASSIGN_UNIDENTIFIED_ELD_EVENTS,
  unidentifiedDriving,
) {}

/** Tells that another request, which may hold a lock of the log, was closed. */
export class ChangeRequestClosed extends defineKind(ChangeRequestTypes.CHANGE_REQUEST_CLOSED, {
  sourceChangeRequestRemoteId: Types.STR({ serializedName: 'source_change_request_id' }),
  lockInstanceId: Types.STR(),
  status: Types.STR(),
}) {}

defineSubtypes(ChangeRequest, [
  EditHeaderFields,
  EditEldEvent,
  AssignEldEvents,
  AssignLocalEldEvents,
  AssignUnidentifiedEldEvents,
  ChangeRequestClosed,
])
