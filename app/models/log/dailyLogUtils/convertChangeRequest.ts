import {
  AssignEldEvents,
  AssignLocalEldEvents,
  AssignUnidentifiedEldEvents,
  EditEldEvent,
  EditHeaderFields,
} from 'app/models/log/ChangeRequests'
import { LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { EventType } from 'app/models/log/eldEventCodes'
import type { ChangeRequest, DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { convertAssignment } from './convertAssignment'
import { type DutyStatusEvent, reduceDutyStatusEvent } from './dutyStatusEvents'
import { findRepeatedEvent } from './repeatedEvents'

/**
 * A change request as the driver reviews it. Its type shows which of the three kinds below it is.
 */
export type ConvertedChangeRequest = ReturnType<typeof convertChangeRequest>
export type ConvertedAssignment = Extract<ConvertedChangeRequest, { overlappedEvents: unknown }>
export type ConvertedEventEdit = Extract<ConvertedChangeRequest, { editEventType: unknown }>
export type ConvertedHeaderEdit = Extract<ConvertedChangeRequest, { fields: unknown }>

const { AssignEldEvents: AssignIssue, UnidentifiedRecords } = LogIssueTypes
const { FleetManagerEdits, FleetManagerHeaderEdits } = LogIssueTypes

/**
 * Converts a change request for the driver's review. To show its events, `dailyLogs` has to include
 * the logs that it affects.
 */
export function convertChangeRequest(
  request: ChangeRequest,
  dailyLogs: {
    /** Oldest first. */
    byDate: Readonly<Record<string, DailyLog>>
  },
) {
  const { id, date, startTime, endTime, requestComment, responseComment } = request
  const affectedDates = request.affectedDates ?? []
  const common = {
    id,
    date,
    affectedDates,
    startTime,
    endTime,
    requestComment,
    responseComment,
    changeRequest: request,
    conflict: false,
  }
  const logs = Object.values(dailyLogs.byDate)
  if (request instanceof EditHeaderFields) {
    const fields = request.payload.fields.map(({ field, value }) => ({ field, value }))
    return { ...common, type: FleetManagerHeaderEdits, fields }
  }
  if (request instanceof EditEldEvent) {
    const { editType, sourceEventSeqNo, eldEvent } = request.payload
    const log = dailyLogs.byDate[affectedDates[0]]
    const source = log && findRepeatedEvent(log, sourceEventSeqNo)
    return {
      ...common,
      type: FleetManagerEdits,
      editEventType: editType,
      sourceEventSeqNo: source?.sequenceNo ?? sourceEventSeqNo,
      eldEvent: eldEvent && log ? reduceEditedEvent(eldEvent, log) : null,
    }
  }
  if (request instanceof AssignEldEvents) {
    return { ...common, type: AssignIssue, ...convertAssignment(request, logs) }
  }
  if (request instanceof AssignLocalEldEvents || request instanceof AssignUnidentifiedEldEvents) {
    return { ...common, type: UnidentifiedRecords, ...convertAssignment(request, logs) }
  }
  throw new Error(`no driver reviews change requests of type ${request.type}`)
}

/**
 * Converts an edited event with only the code that it changes. The other code depends on the other
 * edits.
 */
function reduceEditedEvent(event: ELDEvent, log: DailyLog): DutyStatusEvent | null {
  switch (event.eventType) {
    case EventType.DutyStatusChange:
      return reduceDutyStatusEvent(event, log, event.eventCode, '')
    case EventType.UseTypeChange:
      return reduceDutyStatusEvent(event, log, '', event.eventCode)
    default:
      return null
  }
}
