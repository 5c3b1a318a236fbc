import { remember } from 'app/core/remember'
import { ChangeRequestUserRoles } from 'app/models/log/changeRequestConstants'
import type { DailyLogVehicle } from 'app/models/log/DailyLogParts'
import {
  type DutyStatus,
  DutyStatusEventTypes,
  EventSources,
} from 'app/models/log/dailyLogConstants'
import {
  EventCode,
  EventRecordOrigin,
  EventRecordStatus,
  EventType,
} from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { type Code, mapDutyStatus } from './dutyStatus'

type ValueOf<T> = T[keyof T]
export type EventSource = Extract<ValueOf<typeof EventSources>, string>

/** A change of duty status or use type as the screens show and edit it. */
export interface DutyStatusEvent {
  /**
   * Like most optional fields here, this is missing from events that the driver has just entered.
   */
  sequenceNo?: number | null
  time: Temporal.Instant
  eventType: ValueOf<typeof DutyStatusEventTypes>
  dutyStatus: DutyStatus
  /** The codes of the use type and the duty status in force from the event on. */
  eventCodes: { type: Code; status: Code }
  location: string | null
  notes: string | null
  eventSource: EventSource
  /** Who recorded the event, and with which duty status, before any edits. */
  originalEventSource?: EventSource | null
  originalEventDutyStatus?: DutyStatus | null
  vehicleInstanceId?: string | null
  vehicle?: DailyLogVehicle | null
  tripVehicleMiles?: number | null
  tripEngineHours?: number | null
  latitude?: number | string | null
  longitude?: number | string | null
  dxSinceLastFix?: number | null
  isUnidentified?: boolean
}

/** Returns the original version of an edited event, going back through all edits. */
export function getOriginalSourceEvent(event: ELDEvent, events: readonly ELDEvent[]): ELDEvent {
  const source = events.find(({ sequenceNo }) => sequenceNo === event.sourceSequenceNo)
  // The source of an assigned event is in another driver's log. Looked up in this log, its number
  // could lead into a loop, so only an older event counts.
  const isOlder = source && source.sequenceNo !== null && source.sequenceNo < event.sequenceNo!
  return isOlder ? getOriginalSourceEvent(source, events) : event
}

/** Returns who recorded the original version of an event, and the duty status from then on. */
export function describeOriginal(event: ELDEvent, log: DailyLog) {
  const original = getOriginalSourceEvent(event, log.eldEvents)
  const isDutyStatus = original.eventType === EventType.DutyStatusChange
  const code = isDutyStatus ? original.eventCode : log.getDutyStatusAt(original.eventDateTime)
  return {
    source: getEventSource(original, log),
    dutyStatus: mapDutyStatus(code, log.getEventUseType(original)),
  }
}

export function reduceDutyStatusEvent(
  event: ELDEvent,
  log: DailyLog,
  dutyStatus: Code,
  useType: Code = EventCode.UseTypeChange.Normal,
): DutyStatusEvent {
  const { DutyStatusChange, UseTypeChange } = DutyStatusEventTypes
  const original = describeOriginal(event, log)
  const { vehicleInstanceId, isUnidentified } = event
  return {
    sequenceNo: event.sequenceNo,
    time: event.eventDateTime,
    eventType: event.eventType === EventType.DutyStatusChange ? DutyStatusChange : UseTypeChange,
    dutyStatus: mapDutyStatus(dutyStatus, isUnidentified ? undefined : useType),
    eventCodes: { type: useType, status: dutyStatus },
    location: event.locationDescription,
    notes: event.annotation,
    eventSource: getEventSource(event, log),
    originalEventSource: original.source,
    originalEventDutyStatus: original.dutyStatus,
    vehicleInstanceId,
    vehicle: (vehicleInstanceId && log.getVehicleByInstanceId(vehicleInstanceId)) || null,
    tripVehicleMiles: event.tripVehicleMiles,
    tripEngineHours: event.tripEngineHours,
    latitude: event.latitude,
    longitude: event.longitude,
    dxSinceLastFix: event.dxSinceLastFix,
    isUnidentified,
  }
}

/** Returns a log's active changes of duty status and use type, including unidentified ones. */
export const getDutyStatusEvents = remember((log: DailyLog): readonly DutyStatusEvent[] => {
  let { initialDutyStatus: dutyStatus, initialUseType: useType } = log
  const entries: DutyStatusEvent[] = []
  for (const event of log.eldEvents) {
    const { eventType, eventCode, eventRecordStatus } = event
    if (eventRecordStatus !== EventRecordStatus.Active) continue
    if (eventType === EventType.UseTypeChange) {
      useType = eventCode
      entries.push(reduceDutyStatusEvent(event, log, dutyStatus, useType))
    } else if (eventType === EventType.DutyStatusChange) {
      if (!event.isUnidentified) dutyStatus = eventCode
      entries.push(reduceDutyStatusEvent(event, log, eventCode, useType))
    }
  }
  return entries
})

function getEventSource(event: ELDEvent, log: DailyLog): EventSource {
  switch (event.eventRecordOrigin) {
    case EventRecordOrigin.DriverEdit:
      return EventSources.Driver
    case EventRecordOrigin.NonDriverEdit: {
      const role = log.getUserByInstanceId(event.originUserInstanceId)?.role
      return role === ChangeRequestUserRoles.CO_DRIVER
        ? EventSources.CoDriver
        : EventSources.Carrier
    }
    case EventRecordOrigin.AssumedFromUD:
      return EventSources.Assumed
    default:
      // The origin is automatic, or this version of the app doesn't know it. An unknown origin must
      // neither crash the app nor allow edits.
      return EventSources.ELD
  }
}
