/*
 * Prepares a backend request to create, change or delete one ELD event. An incoming edit and a
 * stored request are brought into the same shape, so that they can be compared with each other and
 * checked against a log. The resulting event is then built and added to the log as a requested
 * change beside its source, or found again if an earlier opening added it. The check for obstacles
 * has to pass before the event is built, because building relies on its results.
 */
import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { typedPosition } from 'app/actions/eld/eventValues'
import { getLogger } from 'app/core/logging'
import { isBefore, parseInstant } from 'app/core/time/instant'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { EditEldEventTypes } from 'app/models/log/changeRequestConstants'
import { DuplicateEventThreshold } from 'app/models/log/dailyLogConstants'
import {
  findRepeatedEvent,
  isAhead,
  retrieveLatestVehicleInstanceId,
} from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin, EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import {
  type ChangeRequests,
  type DailyLog,
  type ELDEvent,
  ELDEvents,
} from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import type { InvalidReason } from './closeRequest'
import { getOrAddRequester, type RequestDetails } from './openRequest'

/** An edit that the backend requests. Missing values stay as they are. */
export interface EldEventEdit {
  /** The event to change or delete. Missing for a new event. */
  sequence_no?: number | null
  /**
   * Only InactiveChanged has an effect here: it turns the edit of an existing event into a
   * deletion.
   */
  event_status?: number | null
  event_type?: number | null
  event_code?: number | null
  /**
   * Used only for a new event. An existing event keeps its own time.
   */
  event_time?: string | null
  annotation?: string | null
  location_description?: string | null
  /**
   * If this is missing for a new event, the vehicle in use at that time is looked up.
   */
  vehicle_instance_id?: string | null
}

const {
  EDIT_ELD_EVENT_NOT_FOUND,
  CREATE_ELD_EVENT_INVALID_TYPE,
  CREATE_ELD_EVENT_INVALID_TIME,
  CREATE_ELD_EVENT_OVERLAP,
} = ChangeRequestInvalidReasons
const { InactiveChanged, InactiveChangeRequested } = EventRecordStatus

const logger = getLogger('app.actions.dailyLog')

/** What a request changes. This is an event in the log, or a new one if it has no number. */
interface Target extends Pick<ELDEvent, 'eventType'> {
  sourceEventSeqNo: number | null
  eventDateTime: Temporal.Instant | null
}

/**
 * Turns undefined into null, and an empty time string as well, because the code that uses a target
 * tells a new event from an existing one with strict comparisons to null.
 */
export function readTarget({ sequence_no, event_type, event_time }: EldEventEdit): Target {
  return {
    sourceEventSeqNo: sequence_no ?? null,
    eventType: event_type ?? null,
    eventDateTime: event_time ? parseInstant(event_time) : null,
  }
}

export function getTarget({ payload }: ChangeRequests.EditEldEvent): Target {
  const { sourceEventSeqNo, eldEvent } = payload
  return {
    sourceEventSeqNo,
    eventType: eldEvent?.eventType ?? null,
    eventDateTime: eldEvent?.eventDateTime ?? null,
  }
}

/**
 * An existing event is identified by its number alone, whatever type or time the two sides carry.
 * New events have no number yet, so they match by type and time. For example, #12 matches #12 even
 * if the types differ, but never matches a target without a number.
 */
export function isSameTarget(a: Target, b: Target) {
  if (a.sourceEventSeqNo !== null) return a.sourceEventSeqNo === b.sourceEventSeqNo
  // Two instants for the same time are different objects, so `===` would not find them equal.
  return (
    b.sourceEventSeqNo === null &&
    a.eventType === b.eventType &&
    recordEquals(a.eventDateTime, b.eventDateTime)
  )
}

export function getEditType({ sequence_no, event_status }: EldEventEdit) {
  const { CREATE_EVENT, EDIT_EVENT, DELETE_EVENT } = EditEldEventTypes
  // The loose comparison covers undefined as well as null, while a sequence number of 0 still
  // counts as an existing event.
  if (sequence_no == null) return CREATE_EVENT
  return event_status === InactiveChanged ? DELETE_EVENT : EDIT_EVENT
}

/** Returns the reason why the log can't take the change, if there is one. */
export function findObstacle(log: DailyLog, target: Target): InvalidReason | undefined {
  const { sourceEventSeqNo, eventType, eventDateTime } = target
  if (sourceEventSeqNo !== null) {
    // For an existing event it is enough that the log has it. The checks of type and time below
    // are only for new events.
    if (findRepeatedEvent(log, sourceEventSeqNo)) return
    logger.error(
      `Source event #${sourceEventSeqNo} for ELD event edit does not exist in daily log on ${log.date}.`,
    )
    return EDIT_ELD_EVENT_NOT_FOUND
  }
  // A missing type is null here and is rejected too. Later code relies on this: it treats any new
  // event that isn't a duty status change as a use type change.
  if (eventType !== EventType.DutyStatusChange && eventType !== EventType.UseTypeChange) {
    logger.error(
      `ELD event to be created must be a duty status change or use type change event, got ${eventType}`,
    )
    return CREATE_ELD_EVENT_INVALID_TYPE
  }
  // The start of the day belongs to it, the end doesn't, so an event exactly at `endTime` is
  // rejected. A missing time is rejected first, which lets the code below use the time without a
  // null check.
  const isOutside =
    !eventDateTime ||
    isBefore(eventDateTime, log.startTime) ||
    !isBefore(eventDateTime, log.endTime) ||
    isAhead(eventDateTime)
  if (isOutside) {
    logger.error(`ELD event to be created at ${eventDateTime} is not of the day ${log.date}.`)
    return CREATE_ELD_EVENT_INVALID_TIME
  }
  const time = eventDateTime.epochMilliseconds
  // Only active events of the same type can be in the way. The threshold is in seconds and the
  // times are in milliseconds, hence the factor. The comparison is strict, so an event exactly the
  // threshold away is no overlap.
  const isTaken = log.activeEldEvents.some(
    event =>
      event.eventType === eventType &&
      Math.abs(event.eventDateTime.epochMilliseconds - time) < DuplicateEventThreshold * 1000,
  )
  if (!isTaken) return
  logger.error('ELD event to be created overlaps with an existing event in the daily log.')
  return CREATE_ELD_EVENT_OVERLAP
}

/**
 * Searches by the number of the payload's own event, not by `sourceEventSeqNo`, which refers to
 * the event that the edit is based on.
 */
export function findEditedEvent(log: DailyLog, { payload }: ChangeRequests.EditEldEvent) {
  return log.getEldEventBySequenceNo(payload.eldEvent?.sequenceNo)
}

/**
 * Returns the event with the requested changes, and adds it to the log if necessary. Returns null
 * if an earlier opening should have added it, but the log has no such event.
 */
export function getOrAddEditedEvent(
  updater: DailyLogUpdater,
  details: RequestDetails,
  edit: EldEventEdit,
): ELDEvent | null {
  const { date, remoteId } = details
  const log = updater.getDailyLogForDate(date)
  // Built even if the request was opened before, because the search below needs the expected
  // values to recognize the event.
  const edited = buildEditedEvent(updater, log, edit)
  if (details.wasOpened) {
    logger.debug(
      `Edit ELD event change request with remoteId ${remoteId} has already been opened on the daily log on ${date}.`,
    )
    return log.eldEvents.find(event => isOpenedEdit(event, edited, log, remoteId)) ?? null
  }
  // These values replace those copied from the source, for a deletion too. isOpenedEdit looks for
  // the same status and origin, so a change here must be made there as well, or a reopened request
  // won't find its event.
  const added = edited.clone({
    eventRecordStatus: InactiveChangeRequested,
    eventRecordOrigin: EventRecordOrigin.NonDriverEdit,
    originUserInstanceId: getOrAddRequester(updater, details),
  })
  logger.debug(`An edited event will be added to daily log on ${date}: ${JSON.stringify(added)}`)
  return updater.addEldEvent(date, added).payload
}

/**
 * The edit doesn't say which number the added event got, so the event is recognized by its
 * requester's entry, which is specific to the request, and by its values.
 */
function isOpenedEdit(event: ELDEvent, edited: ELDEvent, log: DailyLog, remoteId: string) {
  const requester = log.getUserByInstanceId(event.originUserInstanceId)
  return (
    requester?.changeRequestRemoteId === remoteId &&
    !event.isUnidentified &&
    event.eventRecordOrigin === EventRecordOrigin.NonDriverEdit &&
    event.eventRecordStatus === InactiveChangeRequested &&
    comparedFields.every(name => recordEquals(event[name], edited[name]))
  )
}

/**
 * Values that the built event gets from the edit or its source. The vehicle isn't compared, so a
 * different vehicle entry doesn't prevent a match.
 */
const comparedFields = [
  'sourceSequenceNo',
  'eventType',
  'eventCode',
  'eventDateTime',
  'annotation',
  'locationDescription',
] as const

/**
 * Expects that findObstacle found nothing. A number without an event in the log would otherwise
 * fall through to the creation of a new event, which needs a type and a time.
 */
function buildEditedEvent(updater: DailyLogUpdater, log: DailyLog, edit: EldEventEdit): ELDEvent {
  const { sourceEventSeqNo, eventType, eventDateTime } = readTarget(edit)
  const { event_code, annotation, location_description, vehicle_instance_id } = edit
  const source = findRepeatedEvent(log, sourceEventSeqNo)
  // A deletion ignores the other values of the edit. The copy only points to its source, and the
  // caller sets the status.
  if (source && getEditType(edit) === EditEldEventTypes.DELETE_EVENT) {
    logger.debug(`Deleting source event with sequence #${sourceEventSeqNo}`)
    return source.clone({ sourceSequenceNo: sourceEventSeqNo })
  }
  // Null and undefined leave a value alone, but an empty string is a change and replaces the old
  // text. The position is replaced only together with its description. Type, time and vehicle
  // aren't among the changes, so an existing event keeps them.
  const changes = {
    ...(event_code != null && { eventCode: event_code }),
    ...(annotation != null && { annotation }),
    ...(location_description != null && {
      ...typedPosition,
      locationDescription: location_description,
    }),
  }
  if (source) {
    logger.debug(`Updating source event with new values ${JSON.stringify(changes)}`)
    return source.clone({ sourceSequenceNo: sourceEventSeqNo, ...changes })
  }
  const fields = {
    ...changes,
    eventCode: event_code!,
    eventDateTime: eventDateTime!,
    vehicleInstanceId: vehicle_instance_id ?? findVehicleInstanceId(updater, log, eventDateTime!),
  }
  const isDutyStatus = eventType === EventType.DutyStatusChange
  logger.debug(
    `Creating new ${isDutyStatus ? 'duty status' : 'use type'} event with fields ${JSON.stringify(fields)}`,
  )
  return isDutyStatus ? new ELDEvents.DutyStatusChange(fields) : new ELDEvents.UseTypeChange(fields)
}

/** Returns the vehicle that was in use at this time. */
function findVehicleInstanceId(
  { dailyLogs }: DailyLogUpdater,
  log: DailyLog,
  time: Temporal.Instant,
) {
  // For the first log the index is -1, which gives undefined, so the result falls back to null if
  // the log itself has no vehicle for that time.
  const previous = dailyLogs[dailyLogs.indexOf(log) - 1]
  const { vehicleInstanceId } = retrieveLatestVehicleInstanceId(time, log)
  return vehicleInstanceId ?? previous?.currentVehicleInstanceId ?? null
}
