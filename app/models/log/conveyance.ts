import { isBefore, parseInstant } from 'app/core/time/instant'
import type { DailyLog } from './DailyLog'
import { findLastEvent, findNextEvent, findVehicleByInstanceId } from './dailyLogSearch'
import type { ELDEvent } from './ELDEvents'
import { EventCode, EventType } from './eldEventCodes'
import { isPlaceholderDriving } from './specialUse'

/** A driver's logs, oldest first. */
type DailyLogs = readonly DailyLog[]

const { APU } = EventCode.UseTypeChange
const { PowerDown, PowerDownReducedLocationPrecision } = EventCode.EngineStartStop

/**
 * Returns true if personal conveyance is in force at a time, but probably only because the driver
 * forgot to end it: the driver last drove in it in another truck, or this truck was shut down since
 * the driver chose it or last drove in it. The truck's next move then ends it, unless the driver has
 * chosen to continue since. `continuedAt` is ISO 8601 text.
 */
export function isConveyanceInDoubt(
  logs: DailyLogs,
  time: Temporal.Instant,
  vehicleRemoteId: string | null | undefined,
  continuedAt?: string | null,
) {
  const change = findLastEvent(logs, time, isUseTypeChange, true)
  if ((change?.eventCode ?? logs[0]?.initialUseType) !== APU) return false
  const getTruck = ({ vehicleInstanceId }: ELDEvent) =>
    findVehicleByInstanceId(logs, vehicleInstanceId)?.vehicleRemoteId
  const last = findLastEvent(
    logs,
    time,
    event => isUseOfConveyance(event) || (isShutdown(event) && getTruck(event) === vehicleRemoteId),
    true,
  )
  const lastTruck = last && getTruck(last)
  const isSameTruck = !lastTruck || !vehicleRemoteId || lastTruck === vehicleRemoteId
  if (last && (isUseTypeChange(last) || (isPlaceholderDriving(last) && isSameTruck))) return false
  // If there is no such event, the driver chose personal conveyance before the oldest log on the
  // phone.
  const inDoubtSince = last?.eventDateTime ?? logs[0].startTime
  return !continuedAt || isBefore(parseInstant(continuedAt), inDoubtSince)
}

/** Returns true if the driver continued to drive in the same personal conveyance after a time. */
export function isConveyanceContinued(logs: DailyLogs, time: Temporal.Instant) {
  const next = findNextEvent(logs, time, isUseOfConveyance)
  return next !== null && isPlaceholderDriving(next)
}

const isUseTypeChange = ({ eventType, isActiveForDriver }: ELDEvent) =>
  eventType === EventType.UseTypeChange && isActiveForDriver

const isUseOfConveyance = (event: ELDEvent) => isUseTypeChange(event) || isPlaceholderDriving(event)

export const isShutdown = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.EngineStartStop &&
  (eventCode === PowerDown || eventCode === PowerDownReducedLocationPrecision)
