import { isBefore } from 'app/core/time/instant'
import type { DailyLog } from '../DailyLog'
import type { DailyLogVehicle } from '../DailyLogParts'
import { findLastEvent } from '../dailyLogSearch'
import { hasRecordedDrivingAt } from '../dailyLogUtils/recordedDriving'
import { isLogin, tellsOfDriving } from '../dailyLogUtils/statusChanges'
import { wasConnectedAfter } from '../dailyLogUtils/vehicleAtTime'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventRecordOrigin, EventType } from '../eldEventCodes'

type DailyLogs = readonly DailyLog[]
type FirstRecord = Pick<ELDEvent, 'eventDateTime' | 'totalVehicleMiles' | 'totalEngineHours'>

/** A phone that follows a drive notes at least so often where it is. */
const longestSilenceMs = 61 * 60_000
/** The log has tenths of the engine's hours, and trucks tell them in steps as well. */
const hoursTolerance = 0.2

/**
 * If a phone dies under way, the next one can only guess that the drive ended where the log last tells
 * of it. The module knows better: what it has stored begins in the second in which it lost the first
 * phone, and until then that one had recorded each longer halt. Gives the guess, if the first stored
 * record disproves it.
 */
export function findGuessedEnd(
  logs: DailyLogs,
  firstRecord: FirstRecord,
  { loggerRemoteId }: Partial<Pick<DailyLogVehicle, 'loggerRemoteId'>>,
): ELDEvent | null {
  const events = logs.flatMap(log => log.activeEldEvents).filter(event => !isLogin(event))
  const end = events.at(-1)
  if (!end || !isGuessedEnd(logs, end)) return null
  const vehicle = findVehicle(logs, end)
  const isSameModule = loggerRemoteId && loggerRemoteId === vehicle?.loggerRemoteId
  // Then the first records have come already, and did not disprove it.
  const wasHeard = wasConnectedAfter(
    logs,
    getLatest(end.eventDateTime, vehicle?.connectionStartTime),
  )
  // Somebody else may have gone on with the same truck.
  const wasAlone = logs.every(
    ({ coDriver, endTime }) => !coDriver || !isBefore(end.eventDateTime, endTime),
  )
  return isSameModule && !wasHeard && wasAlone && hasDrivenOn(end, firstRecord) ? end : null
}

function hasDrivenOn(end: ELDEvent, record: FirstRecord) {
  const silenceMs = record.eventDateTime.epochMilliseconds - end.eventDateTime.epochMilliseconds
  if (silenceMs <= 0 || silenceMs > longestSilenceMs || end.totalVehicleMiles === null) return false
  const runHours = (record.totalEngineHours ?? 0) - (end.totalEngineHours ?? 0)
  // The first phone can have recorded a halt that it never sent: nobody could take it out of the driving.
  // Some trucks don't count their engine's hours.
  const hasStood = runHours > 0 && runHours < silenceMs / 3_600_000 - hoursTolerance
  return (record.totalVehicleMiles ?? 0) > end.totalVehicleMiles && !hasStood
}

/** It repeats what the log last tells of the drive, one second later. */
export function isGuessedEnd(logs: DailyLogs, end: ELDEvent) {
  const { OnDuty } = EventCode.DutyStatusChange
  const isOnDuty = end.eventType === EventType.DutyStatusChange && end.eventCode === OnDuty
  if (!isOnDuty || end.eventRecordOrigin !== EventRecordOrigin.Automatic) return false
  const last = findLastEvent(
    logs,
    end.eventDateTime,
    event => event.isActiveForDriver && tellsOfDriving(event),
  )
  return (
    last?.eventDateTime.add({ seconds: 1 }).equals(end.eventDateTime) &&
    last.totalVehicleMiles === end.totalVehicleMiles &&
    hasRecordedDrivingAt(logs, last.eventDateTime)
  )
}

const findVehicle = (logs: DailyLogs, { vehicleInstanceId: id }: ELDEvent) =>
  logs.findLast(log => log.getVehicleByInstanceId(id))?.getVehicleByInstanceId(id)

/** A drive can have begun before the phone that went on with it was connected. */
const getLatest = (time: Temporal.Instant, connectedAt?: Temporal.Instant | null) =>
  connectedAt && isBefore(time, connectedAt) ? connectedAt : time
