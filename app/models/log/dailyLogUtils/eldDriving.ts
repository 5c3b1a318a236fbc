import { DutyStatus, EventSources } from 'app/models/log/dailyLogConstants'
import type { DutyStatusEvent } from './dutyStatusEvents'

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
