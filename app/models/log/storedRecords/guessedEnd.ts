import { isBefore } from 'app/core/time/instant'
import type { DailyLog } from '../DailyLog'
import type { DailyLogVehicle } from '../DailyLogParts'
import { findLastEvent, findVehicleByInstanceId } from '../dailyLogSearch'
import { getOriginalSourceEvent } from '../dailyLogUtils/dutyStatusEvents'
import { hasRecordedDrivingAt } from '../dailyLogUtils/recordedDriving'
import { isLogin, wasRecordedWhileDriving } from '../dailyLogUtils/statusChanges'
import { wasConnectedAfter } from '../dailyLogUtils/vehicleAtTime'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventRecordOrigin, EventType } from '../eldEventCodes'

type DailyLogs = readonly DailyLog[]
type FirstRecord = Pick<ELDEvent, 'eventDateTime' | 'totalVehicleMiles' | 'totalEngineHours'>

/**
 * A phone that records a drive logs something at least this often: its position every hour, or the
 * end of the drive six minutes after the truck has stopped.
 */
const longestSilenceMs = 67 * 60_000
/** In hours. The log has tenths of engine hours, and trucks report them in steps, too. */
const hoursTolerance = 0.2

/**
 * Returns the guessed end of a drive if the module's first stored record disproves it.
 *
 * If a phone dies during a drive, the next phone can only guess that the drive ended right after
 * its last event in the log. The module knows more: its stored records start at the moment when it
 * lost the first phone. Until then, that phone had recorded every longer stop.
 */
export function findGuessedEnd(
  logs: DailyLogs,
  firstRecord: FirstRecord,
  { loggerRemoteId }: Partial<Pick<DailyLogVehicle, 'loggerRemoteId'>>,
): ELDEvent | null {
  // Skip what the driver has done since, such as logging in on this phone and choosing a status.
  const events = logs.flatMap(log => log.eldEvents)
  const isEntered = (event: ELDEvent) =>
    getOriginalSourceEvent(event, events).eventRecordOrigin === EventRecordOrigin.DriverEdit
  const end = events.findLast(
    event => event.isActiveForDriver && !isLogin(event) && !isEntered(event),
  )
  if (!end || !isGuessedEnd(logs, end)) return null
  const vehicle = findVehicleByInstanceId(logs, end.vehicleInstanceId)
  const isSameModule = loggerRemoteId && loggerRemoteId === vehicle?.loggerRemoteId
  // If a phone has connected since, it has already received the first records, and they didn't
  // disprove the guess.
  const wasHeard = wasConnectedAfter(
    logs,
    getLatest(end.eventDateTime, vehicle?.connectionStartTime),
  )
  // A co-driver may have continued with the same truck.
  const wasAlone = logs.every(
    ({ coDriver, endTime }) => !coDriver || !isBefore(end.eventDateTime, endTime),
  )
  return isSameModule && !wasHeard && wasAlone && hasDrivenOn(end, firstRecord) ? end : null
}

function hasDrivenOn(end: ELDEvent, record: FirstRecord) {
  const silenceMs = record.eventDateTime.epochMilliseconds - end.eventDateTime.epochMilliseconds
  if (silenceMs <= 0 || silenceMs > longestSilenceMs || end.totalVehicleMiles === null) return false
  const runHours = (record.totalEngineHours ?? 0) - (end.totalEngineHours ?? 0)
  // If the engine was off for a while, the first phone may have recorded a stop that it never
  // uploaded. Driving that covers this stop could never be corrected. Some trucks don't count
  // engine hours.
  const hasStood = runHours > 0 && runHours < silenceMs / 3_600_000 - hoursTolerance
  return (record.totalVehicleMiles ?? 0) > end.totalVehicleMiles && !hasStood
}

/**
 * Returns true if the time of the end was guessed. Such an end repeats the last sign of the drive in
 * the log, one second later. The driver may have corrected its status or notes since.
 */
export function isGuessedEnd(logs: DailyLogs, end: ELDEvent) {
  const events = logs.flatMap(log => log.eldEvents)
  const { eventType, eventCode, eventRecordOrigin } = getOriginalSourceEvent(end, events)
  const { OnDuty } = EventCode.DutyStatusChange
  const isOnDuty = eventType === EventType.DutyStatusChange && eventCode === OnDuty
  if (!isOnDuty || eventRecordOrigin !== EventRecordOrigin.Automatic) return false
  const last = findLastEvent(
    logs,
    end.eventDateTime,
    event => event.isActiveForDriver && wasRecordedWhileDriving(event),
  )
  return (
    last?.eventDateTime.add({ seconds: 1 }).equals(end.eventDateTime) &&
    last.totalVehicleMiles === end.totalVehicleMiles &&
    hasRecordedDrivingAt(logs, last.eventDateTime)
  )
}

/** Returns the later time. A drive can start before the phone that continued it was connected. */
const getLatest = (time: Temporal.Instant, connectedAt?: Temporal.Instant | null) =>
  connectedAt && isBefore(time, connectedAt) ? connectedAt : time
