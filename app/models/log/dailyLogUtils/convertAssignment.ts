import { isBefore } from 'app/core/time/instant'
import {
  AssignEldEvents,
  type AssignLocalEldEvents,
  type AssignUnidentifiedEldEvents,
} from 'app/models/log/ChangeRequests'
import { isConveyanceContinued, isConveyanceInDoubt } from 'app/models/log/conveyance'
import { DuplicateEventThreshold, DutyStatus } from 'app/models/log/dailyLogConstants'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import type { ChangeRequest, DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { getActiveEventsInTimeRange } from '../dailyLogSearch'
import { convertDailyLog } from './convertDailyLog'
import { mapDutyStatus } from './dutyStatus'
import { type DutyStatusEvent, reduceDutyStatusEvent } from './dutyStatusEvents'
import { findContinuedDriving } from './eldDriving'
import { beginsDriving, isStatusChange } from './statusChanges'

export type Assignment = AssignEldEvents | AssignLocalEldEvents | AssignUnidentifiedEldEvents

interface AssignedChange {
  entry: DutyStatusEvent
  log: DailyLog
}

interface DrivingAfterSpecialUse {
  replacementDrivingEvents?: readonly unknown[]
  newDrivingEvents?: readonly unknown[]
}

type EventsByDate = Record<string, readonly ELDEvent[]>

const { Normal } = EventCode.UseTypeChange
const thresholdMs = DuplicateEventThreshold * 1000

/**
 * Returns the driving that the driver is asked to accept, and what it would replace in the driver's
 * logs.
 */
export function convertAssignment(request: Assignment, all: readonly DailyLog[]) {
  const sequenceNos = getAssignedNos(request)
  const logs = all.filter(({ date }) => request.affectedDates?.includes(date))
  const { changes, startLocation, endLocation } = findAssigned(sequenceNos, logs)
  const start = changes.find(({ entry }) => entry.dutyStatus === DutyStatus.Driving)
  const end = changes.findLast(({ entry }) => entry.dutyStatus === DutyStatus.OnDuty)
  const drivingStartTime = start ? start.entry.time : request.startTime
  const drivingEndTime = end ? end.entry.time : request.endTime
  const overlappedEvents: EventsByDate =
    drivingStartTime && drivingEndTime
      ? mapByDate(logs, log =>
          log.activeEldEvents.filter(event => isWithin(event, drivingStartTime, drivingEndTime)),
        )
      : {}
  const [firstLog] = start ? [start.log] : logs
  const conveyanceEnd = start ? findConveyanceEnd(start, all) : null
  // A change at exactly the start time is already one of the overlapped events.
  const before = drivingStartTime?.subtract({ milliseconds: 1 })
  const initialUseType = (!conveyanceEnd && before && firstLog?.getUseTypeAt(before)) || Normal
  const days = logs.map(log => convertDailyLog(log, { all }))
  const drivenOn = drivingEndTime && findContinuedDriving(days, drivingEndTime)
  const isStop = ({ entry }: AssignedChange) => entry.dutyStatus !== DutyStatus.Driving
  const closing = end ?? (drivenOn ? changes.findLast(isStop) : undefined)
  const overlapped = Object.values(overlappedEvents).flat()
  if (drivingStartTime && end?.entry.isUnidentified)
    end.entry = keepChosenStatus(end.entry, drivingStartTime, all)
  const useTypeChanges = overlapped.filter(changesUseType)
  const isInSpecialUse = ({ entry }: AssignedChange) => {
    const last = useTypeChanges.findLast(event => !isBefore(entry.time, event.eventDateTime))
    return (last?.eventCode ?? initialUseType) !== Normal
  }

  return {
    dutyStatus: changes[0]?.entry.dutyStatus ?? DutyStatus.Invalid,
    startLocation,
    endLocation,
    drivingStartTime,
    drivingStartLocation: start ? start.entry.location || null : startLocation,
    drivingEndTime,
    drivingEndLocation: end ? end.entry.location || null : endLocation,
    dutyStatusEvents: mapByDate(logs, log =>
      changes.filter(change => change.log === log).map(({ entry }) => entry),
    ),
    overlappedEvents,
    conflict: logs.some(log =>
      hasNewerEvents(log, overlappedEvents[log.date], request, sequenceNos),
    ),
    startDSEvent: start ? describeLimit(start, isInSpecialUse(start)) : null,
    endDSEvent: closing
      ? describeLimit(closing, drivenOn !== null || isInSpecialUse(closing))
      : null,
    ...findSpecialUse(logs, useTypeChanges, initialUseType, drivingStartTime, drivingEndTime),
    /**
     * The driver's own driving that is in progress when the assigned driving ends. It continues, so
     * the assigned end doesn't count.
     */
    drivenOn,
    /**
     * When personal conveyance has to end so that the driving counts. Null if it doesn't have to.
     */
    conveyanceEnd,
    annotation: start?.entry.notes ?? null,
  }
}

/** Returns the sequence numbers of the events that the request wants to assign. */
export const getAssignedNos = (request: Assignment): readonly (number | null)[] =>
  request instanceof AssignEldEvents
    ? request.payload.eldEvents.map(event => event.sequenceNo)
    : request.payload.eldEventSeqNos

/**
 * Returns true if a yard move or personal conveyance of the driver ends during the driving. The
 * driver can't accept such driving.
 */
export const endsSpecialUse = ({
  replacementDrivingEvents = [],
  newDrivingEvents = [],
}: DrivingAfterSpecialUse) => replacementDrivingEvents.length > 0 || newDrivingEvents.length > 0

function findAssigned(sequenceNos: readonly (number | null)[], logs: readonly DailyLog[]) {
  const changes: AssignedChange[] = []
  const locations: (string | null)[] = []
  for (const sequenceNo of sequenceNos) {
    const log = logs.find(log => log.getEldEventBySequenceNo(sequenceNo))
    const event = log?.getEldEventBySequenceNo(sequenceNo)
    if (!log || !event) continue
    // Some types of events have no location field. For all others, null means an unknown location.
    if (Object.hasOwn(event, 'locationDescription')) locations.push(event.locationDescription)
    if (event.eventType !== EventType.DutyStatusChange) continue
    changes.push({ entry: reduceDutyStatusEvent(event, log, event.eventCode), log })
  }
  return {
    changes,
    startLocation: locations.find(location => location !== null) ?? null,
    endLocation: locations.at(-1) ?? null,
  }
}

/**
 * Finds the personal conveyance and yard moves during the assigned driving. Returns the events that
 * must stay ("protected"), and the events that must become driving, or be followed by it, once the
 * special use is over.
 */
function findSpecialUse(
  logs: readonly DailyLog[],
  useTypeChanges: readonly ELDEvent[],
  initialUseType: number,
  start: Temporal.Instant | null,
  end: Temporal.Instant | null,
) {
  const protectedEvents: (number | null)[] = []
  const replacementDrivingEvents: (number | null)[] = []
  const newDrivingEvents: (number | null)[] = []
  const pairs = pairUseTypeChanges(logs)
  let useType = initialUseType
  for (const event of useTypeChanges) {
    const { sequenceNo, eventCode } = event
    const pair = pairs.get(event)
    if (eventCode !== Normal) {
      protectedEvents.push(sequenceNo)
      if (pair) protectedEvents.push(pair.sequenceNo)
    } else if (useType !== Normal) {
      protectedEvents.push(sequenceNo)
      // If the special use ends exactly when the driving starts, no other event has to start the
      // driving.
      const isBegin = event.eventDateTime.equals(start!)
      if (pair) {
        const isReplaced = !isBegin && isWithin(pair, start!, end!)
        if (isReplaced) replacementDrivingEvents.push(pair.sequenceNo)
      } else if (!isBegin && getDistance(event, end!) > thresholdMs) {
        newDrivingEvents.push(sequenceNo)
      }
    }
    useType = eventCode
  }
  return { protectedEvents, replacementDrivingEvents, newDrivingEvents }
}

/** Maps each change of use type to the change of duty status that was recorded together with it. */
function pairUseTypeChanges(logs: readonly DailyLog[]) {
  const { DutyStatusChange, UseTypeChange } = EventType
  const pairs = new Map<ELDEvent, ELDEvent>()
  let previous: ELDEvent | undefined
  for (const event of logs.flatMap(log => log.activeEldEvents)) {
    if (!isStatusChange(event)) continue
    const canPair = previous?.eventType === UseTypeChange && event.eventType === DutyStatusChange
    if (canPair && Math.abs(getDistance(previous!, event.eventDateTime)) < thresholdMs) {
      pairs.set(previous!, event)
    }
    previous = event
  }
  return pairs
}

/**
 * Returns true if the driver has recorded something for the same time since the request was made.
 */
function hasNewerEvents(
  log: DailyLog,
  overlapped: readonly ELDEvent[] = [],
  request: ChangeRequest,
  sequenceNos: readonly (number | null)[],
) {
  const newest = Math.max(0, ...sequenceNos.map(Number))
  return (
    log.sourceSequenceNo > (request.sourceSequenceNo ?? 0) &&
    overlapped.some(event => event.sequenceNo! > newest)
  )
}

const describeLimit = ({ entry }: AssignedChange, overridden: boolean) => ({
  eventSequenceNo: entry.sequenceNo!,
  overridden,
})

/**
 * Returns when personal conveyance that is in doubt ends: just before unidentified driving that the
 * driver accepts. If the driver continued to drive in it afterward, it stays in force and this
 * returns null. Otherwise, that later driving would be in no log.
 */
function findConveyanceEnd({ entry }: AssignedChange, logs: readonly DailyLog[]) {
  const { isUnidentified, time, vehicle } = entry
  const hasEnded =
    isUnidentified &&
    isConveyanceInDoubt(logs, time, vehicle?.vehicleRemoteId) &&
    !isConveyanceContinued(logs, time)
  return hasEnded ? time.subtract({ seconds: 1 }) : null
}

/**
 * A module ends driving with ON DUTY automatically. Returns the end with the status that the driver
 * has chosen since the start instead, if any. A status from just before the start also counts,
 * because the driver may have corrected where the phone saw the drive end.
 */
function keepChosenStatus(
  end: DutyStatusEvent,
  start: Temporal.Instant,
  logs: readonly DailyLog[],
): DutyStatusEvent {
  const last = getActiveEventsInTimeRange(logs, start.subtract({ minutes: 1 }), end.time).findLast(
    ({ eventType }) => eventType === EventType.DutyStatusChange,
  )
  if (last?.eventRecordOrigin !== EventRecordOrigin.DriverEdit || beginsDriving(last)) return end
  const { annotation, eventCode: status } = last
  // An earlier status stays in the log, together with its notes.
  const notes = isBefore(last.eventDateTime, start) ? end.notes : annotation
  const eventCodes = { ...end.eventCodes, status }
  return { ...end, dutyStatus: mapDutyStatus(status), eventCodes, notes }
}

const changesUseType = ({ eventType }: ELDEvent) => eventType === EventType.UseTypeChange

const mapByDate = <T>(logs: readonly DailyLog[], map: (log: DailyLog) => T): Record<string, T> =>
  Object.fromEntries(logs.map(log => [log.date, map(log)]))

const isWithin = ({ eventDateTime }: ELDEvent, start: Temporal.Instant, end: Temporal.Instant) =>
  !isBefore(eventDateTime, start) && !isBefore(end, eventDateTime)

const getDistance = ({ eventDateTime }: ELDEvent, time: Temporal.Instant) =>
  time.epochMilliseconds - eventDateTime.epochMilliseconds
