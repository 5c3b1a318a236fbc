/*
 * Creates the log for a new day and inserts it in date order. Its time span depends on the
 * neighbors: the previous log can move the start, and the next one can cut the end short. If there
 * is a previous log, `continueLog` turns its final values into the initial ones of the new day.
 * Otherwise the log starts with defaults.
 */
import { assert } from 'app/core/assert'
import { pick } from 'app/core/pick'
import { isBefore } from 'app/core/time/instant'
import { DailyLog, enteredFieldNames } from '../DailyLog'
import type { InitLog } from '../DailyLogEvents'
import { DSHistory } from '../DSHistory'
import { findStart } from '../dailyLogSearch'
import { LogDate } from '../LogDate'
import { addMissing, changeLog, type DailyLogs, type LogChanges } from './changes'
import { getInitialEvents } from './initialEvents'
import { continueVehicle } from './vehicles'

export function initLog(logs: DailyLogs, event: InitLog): DailyLogs {
  const { date } = event
  const { carrier, driver } = event.payload
  const index = DailyLog.getNewIndexForDate(logs, date)
  const [previous, next] = [logs[index - 1], logs[index]]
  const startTime = findStart(date, carrier, previous)
  // The day normally lasts until the following one starts under this carrier. If that's at 24:00
  // but the next log already starts at 22:00, this log ends at 22:00, so the two don't overlap.
  let endTime = LogDate.start(LogDate.offset(date, 1), carrier)
  if (next && isBefore(next.startTime, endTime)) endTime = next.startTime

  assert(
    !next || isBefore(startTime, next.startTime),
    `date=${date} computed a startTime=${startTime} later than nextLog.startTime=${next?.startTime}`,
  )
  // This matters even without a next log, because a previous log that ends late may leave no time
  // for this day.
  assert(isBefore(startTime, endTime), 'daily log must start before it ends')

  // The previous log's values are spread last, so that they replace defaults such as the newly
  // initialized duty status history.
  const log = new DailyLog({
    userId: event.userId,
    date,
    startTime,
    endTime,
    carrier,
    driver,
    initialSequenceNo: event.sequenceNo,
    createdAt: event.createdAt,
    initialDSHistory: DSHistory.initialize(startTime, carrier),
    trailerInfo: '',
    ...(previous && continueLog(previous, logs)),
  })
  return [...logs.slice(0, index), changeLog(log, event), ...logs.slice(index)]
}

/** Returns the values that the next log takes over. */
function continueLog(previous: DailyLog, logs: DailyLogs): LogChanges {
  const { dutyStatus, useType } = getInitialEvents(previous)
  // The current vehicle starts with its final readings from the previous log. The vehicles of the
  // initial events are copies without readings, whose IDs start with `I`.
  const vehicles = previous.currentVehicle ? [continueVehicle(previous.currentVehicle)] : []
  // Initial and current values start out equal. The highest ELD number comes from all logs, not
  // just the previous one, because `addEldEvent` expects numbers to rise by 1 across all of them.
  return {
    vehicles: addMissing(vehicles, [...dutyStatus.vehicles, ...useType.vehicles]),
    users: addMissing(dutyStatus.users, useType.users),
    ...pick(previous, enteredFieldNames),
    initialDutyStatus: previous.currentDutyStatus,
    currentDutyStatus: previous.currentDutyStatus,
    initialDutyStatusEvent: dutyStatus.event,
    initialUseType: previous.currentUseType,
    currentUseType: previous.currentUseType,
    initialUseTypeEvent: useType.event,
    initialActiveDiagnostics: previous.currentActiveDiagnostics,
    currentActiveDiagnostics: previous.currentActiveDiagnostics,
    initialActiveMalfunctions: previous.currentActiveMalfunctions,
    currentActiveMalfunctions: previous.currentActiveMalfunctions,
    initialDSHistory: previous.computeDSHistory(),
    currentLatitude: previous.currentLatitude,
    currentLongitude: previous.currentLongitude,
    currentLocationDescription: previous.currentLocationDescription,
    currentVehicleInstanceId: previous.currentVehicleInstanceId,
    maxEldSequenceNo: DailyLog.getMaxEldSequenceNo(logs),
  }
}
