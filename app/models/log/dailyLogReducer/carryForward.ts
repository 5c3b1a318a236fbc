/*
 * Keeps a driver's later logs consistent after one log has changed. The changed log is refreshed
 * first, then the later logs in turn take over status, vehicles, location and history from the log
 * before them, until one comes out unchanged. That end depends on object identity: the helpers
 * hand back the log's own values where nothing differs, so that an unaffected log stays the same
 * object. A signed later log keeps its signature only if nothing but the history before its day is
 * different.
 */
import { assert } from 'app/core/assert'
import { recordEquals } from '../../recordEquals'
import type { DailyLog } from '../DailyLog'
import type { DailyLogEvent } from '../DailyLogEvents'
import type { ELDEvent } from '../ELDEvents'
import { addMissing, changeLog, type DailyLogs, type LogChanges, replaceLog } from './changes'
import { getInitialEvents } from './initialEvents'
import { findLocatedEvent, refreshDailyLog } from './refreshDailyLog'
import { continueVehicle } from './vehicles'

/** Replaces a log with its changed version, and updates the later logs to match. */
export function replaceAndCarryForward(
  logs: DailyLogs,
  index: number,
  changed: DailyLog,
  event: DailyLogEvent,
): DailyLogs {
  const result = [...replaceLog(logs, index, refreshDailyLog(changed, logs[index - 1]))]
  for (let i = index + 1; i < result.length; i++) {
    const [previous, log] = [result[i - 1], result[i]]
    const next = followLog(log, previous)
    // A log depends on earlier days only through the one before it, so the first unchanged log
    // ends the update.
    if (next === log) break
    assert(
      previous.sourceSequenceNo > log.sourceSequenceNo,
      'only recompute initial properties if the sourceSequenceNo is greater on the previous log',
    )
    // This log now has the event's number, which the assertion needs when the next day is compared
    // with it.
    result[i] = changeLog(next, event)
  }
  return result
}

/**
 * Returns the log, updated to continue from the previous one. If nothing changes, it is the same
 * object.
 */
export function followLog(log: DailyLog, previous: DailyLog): DailyLog {
  const changed = log.clone({
    initialDutyStatus: previous.currentDutyStatus,
    initialUseType: previous.currentUseType,
    ...carryInitialEvents(log, previous),
    ...carryLocation(log, previous),
    initialDSHistory: carryHistory(log, previous),
  })
  if (changed === log) return log
  const next = refreshDailyLog(changed, previous)
  // Refreshing can cancel out a carried difference, and then the old object has to be returned to
  // stop the loop.
  if (next.equals(log)) return log
  // The signature remains valid if only the duty statuses before the day have changed.
  const staysSigned = [changed, next].some(result =>
    result.clone({ initialDSHistory: log.initialDSHistory }).equals(log),
  )
  return next.clone({ isSigned: log.isSigned && staysSigned })
}

function carryInitialEvents(log: DailyLog, previous: DailyLog): LogChanges {
  const { dutyStatus, useType } = getInitialEvents(previous)
  // Undefined marks an initial event that the log already has, so its vehicles and users aren't
  // added again.
  const changes = [
    isSameEvent(dutyStatus.event, log.initialDutyStatusEvent) ? undefined : dutyStatus,
    isSameEvent(useType.event, log.initialUseTypeEvent) ? undefined : useType,
  ]
  return {
    initialDutyStatusEvent: changes[0]?.event,
    initialUseTypeEvent: changes[1]?.event,
    vehicles: addMissing(
      carryVehicles(log, previous),
      changes.flatMap(change => change?.vehicles ?? []),
    ),
    users: addMissing(
      log.users,
      changes.flatMap(change => change?.users ?? []),
    ),
  }
}

/**
 * Two missing events count as the same, since both sides are then undefined.
 */
function isSameEvent(a: ELDEvent | null, b: ELDEvent | null) {
  return a?.sequenceNo === b?.sequenceNo
}

function carryVehicles(log: DailyLog, previous: DailyLog) {
  const vehicles = log.vehicles.map(vehicle => {
    const earlier = previous.getVehicleByInstanceId(vehicle.instanceId)
    if (!earlier || vehicle.isDerivativeOf(earlier)) return vehicle
    // The end from the earlier day wins. The log's own end counts only while the earlier day has
    // none.
    const connectionEndTime = earlier.connectionEndTime ?? vehicle.connectionEndTime
    return continueVehicle(earlier).clone({ connectionEndTime })
  })
  return vehicles.every((vehicle, i) => vehicle === log.vehicles[i]) ? log.vehicles : vehicles
}

function carryLocation(log: DailyLog, previous: DailyLog): LogChanges {
  // A log with such an event keeps its own location, whatever the previous day ends with.
  if (findLocatedEvent(log)) return {}
  const { latitude, longitude } = recordEquals
  return {
    currentLatitude: latitude(log.currentLatitude, previous.currentLatitude)
      ? log.currentLatitude
      : previous.currentLatitude,
    currentLongitude: longitude(log.currentLongitude, previous.currentLongitude)
      ? log.currentLongitude
      : previous.currentLongitude,
    currentLocationDescription: previous.currentLocationDescription,
  }
}

function carryHistory(log: DailyLog, previous: DailyLog) {
  const history = previous.computeDSHistory()
  return log.initialDSHistory?.equals(history) ? log.initialDSHistory : history
}
