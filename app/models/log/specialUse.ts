import type { DailyLog } from './DailyLog'
import type { ELDEvent } from './ELDEvents'
import { EventCode, EventRecordStatus, EventType } from './eldEventCodes'

type DailyLogs = readonly DailyLog[]

const { OffDuty, Driving, OnDuty } = EventCode.DutyStatusChange
const { APU, YardMoves } = EventCode.UseTypeChange

/** How the app handles a stop of the truck. */
export type StopMode = 'NORMAL' | 'SPECIAL USE TYPE'

// During personal conveyance and yard moves, the driver's status doesn't change when the truck
// moves. Instead, inactive events called placeholders record when it did.

export const needsPlaceholderDriving = (log: DailyLog, logs: DailyLogs) =>
  isInSpecialUse(log) && !isLastStatusPlaceholderDriving(logs)

export const hasPlaceholderDriving = (log: DailyLog, logs: DailyLogs) =>
  isInSpecialUse(log) && isLastStatusPlaceholderDriving(logs)

/**
 * Returns null if a stop changes nothing. If all logs are given, a special use only counts if the
 * truck has moved.
 */
export function stopProcessingMode(log: DailyLog, logs?: DailyLogs): StopMode | null {
  if (isDrivingNow(log)) return 'NORMAL'
  const hasMoved = logs ? hasPlaceholderDriving(log, logs) : isInSpecialUse(log)
  return hasMoved ? 'SPECIAL USE TYPE' : null
}

export const isDrivingNow = (log: DailyLog) => log.currentDutyStatus === Driving

/**
 * Returns true during personal conveyance and yard moves. At any other time, the truck's next move
 * counts as driving.
 */
export const isInSpecialUse = ({ currentDutyStatus, currentUseType }: DailyLog) =>
  (currentUseType === APU && currentDutyStatus === OffDuty) ||
  (currentUseType === YardMoves && currentDutyStatus === OnDuty)

function isLastStatusPlaceholderDriving(logs: DailyLogs) {
  const isStatus = (event: ELDEvent) =>
    event.eventType === EventType.DutyStatusChange && !event.isUnidentified
  const last = logs.findLast(log => log.eldEvents.some(isStatus))?.eldEvents.findLast(isStatus)
  return last !== undefined && isPlaceholderDriving(last)
}

export const isPlaceholderDriving = (event: ELDEvent) =>
  event.eventType === EventType.DutyStatusChange &&
  event.eventCode === Driving &&
  event.eventRecordStatus === EventRecordStatus.InactiveChanged &&
  !event.isUnidentified
