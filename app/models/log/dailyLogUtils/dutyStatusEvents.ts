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
  /** Absent from what the driver has just entered, like all that is optional here. */
  sequenceNo?: number | null
  time: Temporal.Instant
  eventType: ValueOf<typeof DutyStatusEventTypes>
  dutyStatus: DutyStatus
  /** The use type and the duty status in force from the event on. */
  eventCodes: { type: Code; status: Code }
  location: string | null
  notes: string | null
  eventSource: EventSource
  /** What the first of the edits that led to this event recorded. */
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

/** The event from which an event was made by editing, over all edits. */
export function getOriginalSourceEvent(event: ELDEvent, events: readonly ELDEvent[]): ELDEvent {
  const source = events.find(({ sequenceNo }) => sequenceNo === event.sourceSequenceNo)
  // Assigned events name sources of another driver's log; by our numbers these could form a circle.
  const isOlder = source && source.sequenceNo !== null && source.sequenceNo < event.sequenceNo!
  return isOlder ? getOriginalSourceEvent(source, events) : event
}

/** Who recorded an event's original, and the duty status from then on. */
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

/** The changes of duty status and use type that are in force in a log, unidentified ones included. */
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
      // Automatic, or unknown here: that must neither end the application nor be open to edits.
      return EventSources.ELD
  }
}
