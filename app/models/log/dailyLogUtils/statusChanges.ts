import { formatPattern } from 'app/core/time/pattern'
import type { DailyLog } from '../DailyLog'
import { DutyStatus } from '../dailyLogConstants'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventType } from '../eldEventCodes'
import { mapDutyStatus } from './dutyStatus'

/** Whether it changes the duty status that the driver sees. */
export const isStatusChange = ({ eventType }: ELDEvent) =>
  eventType === EventType.DutyStatusChange || eventType === EventType.UseTypeChange

export const beginsDriving = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.DutyStatusChange && eventCode === EventCode.DutyStatusChange.Driving

/** Whether the truck was being driven when it was recorded. */
export const tellsOfDriving = (event: ELDEvent) =>
  event.eventType === EventType.IntermediateLog || beginsDriving(event)

export const isLogin = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.DriverLoginLogout && eventCode === EventCode.DriverLoginLogout.Login

/** For `filter`: a use type and its duty status, which come together, are one entry of the driver. */
export function endsEntry({ eventDateTime }: ELDEvent, index: number, events: readonly ELDEvent[]) {
  const next = events[index + 1]?.eventDateTime
  return !next || next.epochMilliseconds - eventDateTime.epochMilliseconds > 100
}

/** Such as "SLEEPER BERTH at 9:30 PM on May 12". */
export const describeStatusAt = (log: DailyLog, time: Temporal.Instant) =>
  describeStatus(log, time, log.getDutyStatusAt(time), log.getUseTypeAt(time))

/** The same for what a change made of the status, although it may no longer count. */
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
