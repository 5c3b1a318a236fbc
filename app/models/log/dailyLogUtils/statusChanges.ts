import { formatPattern } from 'app/core/time/pattern'
import type { DailyLog } from '../DailyLog'
import { DutyStatus } from '../dailyLogConstants'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventType } from '../eldEventCodes'
import { mapDutyStatus } from './dutyStatus'

/** Returns true if the event changes the duty status that the driver sees. */
export const isStatusChange = ({ eventType }: ELDEvent) =>
  eventType === EventType.DutyStatusChange || eventType === EventType.UseTypeChange

export const beginsDriving = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.DutyStatusChange && eventCode === EventCode.DutyStatusChange.Driving

/** Returns true if the truck was being driven when the event was recorded. */
export const wasRecordedWhileDriving = (event: ELDEvent) =>
  event.eventType === EventType.IntermediateLog || beginsDriving(event)

export const isLogin = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.DriverLoginLogout && eventCode === EventCode.DriverLoginLogout.Login

/**
 * Callback for `filter` that only keeps the last event of each entry. When the driver enters a use
 * type, it is recorded together with its duty status, so the two form one entry.
 */
export function endsEntry({ eventDateTime }: ELDEvent, index: number, events: readonly ELDEvent[]) {
  const next = events[index + 1]?.eventDateTime
  return !next || next.epochMilliseconds - eventDateTime.epochMilliseconds > 100
}

/** Returns a text such as "SLEEPER BERTH at 9:30 PM on May 12". */
export const describeStatusAt = (log: DailyLog, time: Temporal.Instant) =>
  describeStatus(log, time, log.getDutyStatusAt(time), log.getUseTypeAt(time))

/**
 * Returns a text such as "ON DUTY at 9:30 PM on May 12" for the status that a change led to. The
 * change may no longer be active.
 */
export function describeStatusChange(log: DailyLog, event: ELDEvent) {
  const { eventCode, eventDateTime: time, eventType } = event
  return eventType === EventType.UseTypeChange
    ? describeStatus(log, time, log.getDutyStatusAt(time), eventCode)
    : describeStatus(log, time, eventCode, log.getUseTypeAt(time))
}

function describeStatus(log: DailyLog, time: Temporal.Instant, code: number, useType: number) {
  const name = DutyStatus._toString(mapDutyStatus(code, useType)).replace('\n', ' ')
  return `${name} at ${formatPattern(time.toZonedDateTimeISO(log.timezone), 'h:mm A on MMMM D')}`
}
