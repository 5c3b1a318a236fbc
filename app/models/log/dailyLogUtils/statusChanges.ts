import { formatPattern } from 'app/core/time/pattern'
import type { DailyLog } from '../DailyLog'
import { DutyStatus } from '../dailyLogConstants'
import type { ELDEvent } from '../ELDEvents'
import { EventType } from '../eldEventCodes'
import { mapDutyStatus } from './dutyStatus'

/** Whether it changes the duty status that the driver sees. */
export const isStatusChange = ({ eventType }: ELDEvent) =>
  eventType === EventType.DutyStatusChange || eventType === EventType.UseTypeChange

/** Such as "SLEEPER BERTH at 9:30 PM on May 12". */
export function describeStatusAt(log: DailyLog, time: Temporal.Instant) {
  const status = mapDutyStatus(log.getDutyStatusAt(time), log.getUseTypeAt(time))
  const name = DutyStatus._toString(status).replace('\n', ' ')
  return `${name} at ${formatPattern(time.toZonedDateTimeISO(log.timezone), 'h:mm A on MMMM D')}`
}
