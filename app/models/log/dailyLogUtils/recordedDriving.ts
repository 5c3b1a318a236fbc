import { isBefore } from 'app/core/time/instant'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { EventCode, EventRecordOrigin, EventType } from '../eldEventCodes'
import { getOriginalSourceEvent } from './dutyStatusEvents'

const { Driving } = EventCode.DutyStatusChange
const recordedOrigins: readonly (number | null)[] = [
  EventRecordOrigin.Automatic,
  EventRecordOrigin.AssumedFromUD,
]

/**
 * Returns true if a module recorded the driving in force at a time. Unlike `isEldDriving`, this
 * excludes driving that the carrier has entered, because the truck's departure still has to be
 * recorded then.
 */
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
