import { isBefore } from 'app/core/time/instant'
import { DutyStatus, EventSources } from 'app/models/log/dailyLogConstants'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { EventCode, EventRecordOrigin, EventType } from '../eldEventCodes'
import { type DutyStatusEvent, getOriginalSourceEvent } from './dutyStatusEvents'

type Origin = Pick<
  DutyStatusEvent,
  'dutyStatus' | 'originalEventSource' | 'originalEventDutyStatus'
>

/**
 * Driving that was recorded, not entered by the driver: the law lets nobody shorten it. A driver who
 * logs without an ELD has none.
 */
export function isEldDriving(
  { dutyStatus, originalEventSource, originalEventDutyStatus }: Origin,
  isELogging: boolean,
) {
  if (isELogging || dutyStatus !== DutyStatus.Driving) return false
  if (!originalEventSource || !originalEventDutyStatus) return true
  return (
    originalEventSource !== EventSources.Driver && originalEventDutyStatus === DutyStatus.Driving
  )
}

const { Driving } = EventCode.DutyStatusChange
const recordedOrigins: readonly (number | null)[] = [
  EventRecordOrigin.Automatic,
  EventRecordOrigin.AssumedFromUD,
]

/** Whether driving is in force that a module has recorded, and not only somebody typed in. */
export function hasRecordedDrivingAt(logs: readonly DailyLog[], time: Temporal.Instant) {
  const isInForce = ({ eventDateTime, eventType }: ELDEvent) =>
    eventType === EventType.DutyStatusChange && !isBefore(time, eventDateTime)
  const log = logs.findLast(({ activeEldEvents }) => activeEldEvents.some(isInForce))
  const status = log?.activeEldEvents.findLast(isInForce)
  if (!log || !status) return logs[0]?.initialDutyStatus === Driving
  const original = getOriginalSourceEvent(status, log.eldEvents)
  return (
    [status, original].every(({ eventCode }) => eventCode === Driving) &&
    recordedOrigins.includes(original.eventRecordOrigin)
  )
}
