import { assert } from 'app/core/assert'
import { isBefore } from 'app/core/time/instant'
import { DailyLog } from '../DailyLog'
import type { AddEldEvent, EditEldEventStatus } from '../DailyLogEvents'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventRecordStatus, EventType } from '../eldEventCodes'
import { replaceAndCarryForward } from './carryForward'
import { changeLog, type DailyLogs, type LogChanges } from './changes'
import { continueVehicleOf } from './vehicles'

export function addEldEvent(logs: DailyLogs, event: AddEldEvent, index: number): DailyLogs {
  const log = logs[index]
  const eldEvent = event.payload
  assert(
    eldEvent.sequenceNo === DailyLog.getMaxEldSequenceNo(logs) + 1,
    'eld event must increment sequenceNo by 1',
  )
  const changed = changeLog(log, event, {
    eldEvents: insertByTime(log.eldEvents, eldEvent),
    ...addParticipants(logs, index, eldEvent),
    ...changeConditions(log, eldEvent),
    isSigned: eldEvent.isActiveForDriver
      ? eldEvent.eventType === EventType.DriverCertification
      : log.isSigned,
  })
  return replaceAndCarryForward(logs, index, changed, event)
}

export function editEldEventStatus(
  logs: DailyLogs,
  event: EditEldEventStatus,
  index: number,
): DailyLogs {
  const log = logs[index]
  const { sequenceNo, eventStatus } = event.payload
  const { Active, InactiveChangeRequested } = EventRecordStatus
  const eldEvent = log.getEldEventBySequenceNo(sequenceNo)
  assert(eldEvent, 'could not find eld event to change its status')
  assert(
    eventStatus !== Active || eldEvent.eventRecordStatus === InactiveChangeRequested,
    'cannot set an event as active - a new event must be created, unless if its current status is inactive change requested',
  )
  const changesDriversLog =
    !eldEvent.isUnidentified && [eventStatus, eldEvent.eventRecordStatus].includes(Active)
  const changed = changeLog(log, event, {
    eldEvents: log.eldEvents.map(item =>
      item === eldEvent ? item.clone({ eventRecordStatus: eventStatus }) : item,
    ),
    isSigned: log.isSigned && !changesDriversLog,
  })
  return replaceAndCarryForward(logs, index, changed, event)
}

/**
 * Inserts an event by time. Events at the same time stay in the order in which they were recorded.
 */
function insertByTime(events: readonly ELDEvent[], event: ELDEvent) {
  const index = events.findLastIndex(other => !isBefore(event.eventDateTime, other.eventDateTime))
  return [...events.slice(0, index + 1), event, ...events.slice(index + 1)]
}

/**
 * Adds the event's vehicle and user if the log lacks them. The vehicle is taken from an earlier
 * log. That's usually the previous one, but a truck can stay connected while its driver uses
 * another one for some days. A person who requests a change may appear only in a later log.
 */
function addParticipants(
  logs: DailyLogs,
  index: number,
  { originUserInstanceId, vehicleInstanceId }: ELDEvent,
): LogChanges {
  const log = logs[index]
  const changes: { -readonly [K in 'users' | 'vehicles']?: DailyLog[K] } = {}
  if (originUserInstanceId && !log.getUserByInstanceId(originUserInstanceId)) {
    const owner = logs.findLast(other => other.getUserByInstanceId(originUserInstanceId))
    const user = owner?.getUserByInstanceId(originUserInstanceId)
    assert(user, `could not find user instance=${originUserInstanceId}`)
    changes.users = [...log.users, user]
  }
  if (vehicleInstanceId && !log.getVehicleByInstanceId(vehicleInstanceId)) {
    changes.vehicles = [...log.vehicles, continueVehicleOf(logs.slice(0, index), vehicleInstanceId)]
  }
  return changes
}

/**
 * Updates the active malfunctions and diagnostics. They last from the event that logs them to the
 * one that clears them.
 */
function changeConditions(log: DailyLog, event: ELDEvent): LogChanges {
  const { eventType, eventCode, malfunctionDiagnosticCode: condition } = event
  if (eventType !== EventType.Malfunction || condition === null) return {}
  const { currentActiveMalfunctions, currentActiveDiagnostics } = log
  const codes = EventCode.Malfunction
  switch (eventCode) {
    case codes.ELDMalfunctionLogged:
      return { currentActiveMalfunctions: withCondition(currentActiveMalfunctions, condition) }
    case codes.ELDMalfunctionCleared:
      return { currentActiveMalfunctions: withoutCondition(currentActiveMalfunctions, condition) }
    case codes.DataDiagnosticEventLogged:
      return { currentActiveDiagnostics: withCondition(currentActiveDiagnostics, condition) }
    case codes.DataDiagnosticEventCleared:
      return { currentActiveDiagnostics: withoutCondition(currentActiveDiagnostics, condition) }
    default:
      return {}
  }
}

const withCondition = (list: readonly string[], condition: string) =>
  list.includes(condition) ? list : [...list, condition]

const withoutCondition = (list: readonly string[], condition: string) =>
  list.filter(other => other !== condition)
