import { defineSubtypes, Model, mapTable, payloadTypes, Types } from '../RecordBase'
import { ChangeRequestStatus, ChangeRequestTypes } from './changeRequestConstants'
import { initialReadings, vehicleFields } from './DailyLogParts'
import { ELDEvent } from './ELDEvents'
import { headerEdits } from './headerEdits'

/** The person who requested the change. */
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
  /** True if the request has been changed on this phone and still has to be uploaded. */
  isDirty: Types.BOOL({ serializedName: 'isDirty' }),
  userId: Types.INT(),
  createdAt: Types.DATETIME(),
  /** The date of the log that the request belongs to, and the dates of all logs that it changes. */
  date: Types.DATE(),
  affectedDates: Types.LISTOF(Types.DATE(), { default: null }),
  /** The earliest and the latest time that the request affects. */
  startTime: Types.DATETIME(),
  endTime: Types.DATETIME(),
  /** The number of the latest daily log event that the request takes into account. */
  sourceSequenceNo: Types.INT(),
  status: Types.STR({ default: ChangeRequestStatus.PENDING }),
  requestedBy: Types.MODEL(ChangeRequestUser),
  requestComment: Types.STR(),
  /** The driver's answer, or the reason why the app rejected the request without asking. */
  responseComment: Types.STR(),
  type: Types.STR(),
}

/** A requested change to a driver's logs, which the driver accepts or rejects. */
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

/** The vehicle in which the events to assign were recorded. */
export class AssignEldEventsVehicle extends Model.createType({
  name: 'AssignEldEventsVehicle',
  snakeCase: true,
  fields: { ...vehicleFields, ...initialReadings },
}) {
  static fromBackend(data: object) {
    return Model.deserialize(data, AssignEldEventsVehicle)
  }
}

/** The fields of a request about driving that was recorded while no driver was logged in. */
const unidentifiedDriving = {
  vehicle: Types.MODEL(AssignEldEventsVehicle),
  /** The numbers of the events in the driver's log, once they have been added to it. */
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
  /** The number of the event to edit or delete. */
  sourceEventSeqNo: Types.INT(),
  /** The event as it should be after the change. */
  eldEvent: Types.MODEL(ELDEvent),
}) {}

export class AssignEldEvents extends defineKind(ChangeRequestTypes.ASSIGN_ELD_EVENTS, {
  vehicle: Types.MODEL(AssignEldEventsVehicle),
  eldEvents: Types.LISTOF(ELDEvent),
}) {}

/** A request about unidentified driving that this phone has made. */
export class AssignLocalEldEvents extends defineKind(
  ChangeRequestTypes.ASSIGN_LOCAL_ELD_EVENTS,
  unidentifiedDriving,
) {}

/** A request about unidentified driving that the backend has made. */
export class AssignUnidentifiedEldEvents extends defineKind(
  ChangeRequestTypes.ASSIGN_UNIDENTIFIED_ELD_EVENTS,
  unidentifiedDriving,
) {}

/** Reports that another request was closed. That request may hold a lock on the log. */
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
