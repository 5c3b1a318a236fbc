import type { DailyLog } from './DailyLog'
import type { ELDEvent } from './ELDEvents'
import { EventCode, EventRecordStatus, EventType } from './eldEventCodes'

type DailyLogs = readonly DailyLog[]

const { OffDuty, Driving, OnDuty } = EventCode.DutyStatusChange
const { APU, YardMoves } = EventCode.UseTypeChange

/** How a stop of the truck is dealt with. */
export type StopMode = 'NORMAL' | 'SPECIAL USE TYPE'

// During personal conveyance and yard moves the driver's status stays as it is when the truck moves.
// Inactive events, the placeholders, then tell when it did.

export const needsPlaceholderDriving = (log: DailyLog, logs: DailyLogs) =>
  isInSpecialUse(log) && !isLastStatusPlaceholderDriving(logs)

export const hasPlaceholderDriving = (log: DailyLog, logs: DailyLogs) =>
  isInSpecialUse(log) && isLastStatusPlaceholderDriving(logs)

/** Null when a stop changes nothing. With all logs a special use counts only if the truck has moved. */
export function stopProcessingMode(log: DailyLog, logs?: DailyLogs): StopMode | null {
  if (isDrivingNow(log)) return 'NORMAL'
  const hasMoved = logs ? hasPlaceholderDriving(log, logs) : isInSpecialUse(log)
  return hasMoved ? 'SPECIAL USE TYPE' : null
}

export const isDrivingNow = (log: DailyLog) => log.currentDutyStatus === Driving

/** Otherwise the truck's next move is driving. */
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
