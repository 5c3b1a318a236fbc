import { getLogger } from 'app/core/logging'
import { pick } from 'app/core/pick'
import {
  DailyLogCarrier,
  DailyLogDriver,
  DailyLogUserInfo,
  DailyLogVehicle,
} from 'app/models/log/DailyLogParts'
import { type DailyLogs, dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { replaceLog } from 'app/models/log/dailyLogReducer/changes'
import { initLog } from 'app/models/log/dailyLogReducer/initLog'
import type { LogDay } from 'app/models/log/LogDate'
import {
  type Carrier,
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type User,
} from 'app/models/ModelRegistry'

const { AddEldEvent, DisconnectVehicle, InitLog } = DailyLogEvents

const logger = getLogger('app.actions.dailyLog')

/**
 * Applies stored events to stored logs. Leaves out events that don't fit the logs. With `beginDay`,
 * events on a day without a log start one.
 */
export function replayEvents(
  logs: DailyLogs,
  events: readonly DailyLogEvent[],
  beginDay?: (date: string) => DailyLogEvents.InitLog,
): DailyLogs {
  if (events.length === 0) return logs
  logger.debug(`applying ${events.length} pending events:`)
  for (const { sequenceNo, type, date } of events) {
    logger.debug(`  ${sequenceNo}, ${type}, ${date}`)
  }
  const result = events.reduce((current, event) => {
    const { date, sequenceNo, userId } = event
    try {
      const isMissing = DailyLog.findIndexForDate(current, date) < 0 && !(event instanceof InitLog)
      const init = isMissing && beginDay?.(date).clone({ userId, sequenceNo: sequenceNo! - 1 })
      return applyEvent(init ? initLog(current, init) : current, event)
    } catch {
      // The reducer has already logged the error.
      return current
    }
  }, logs)
  logger.debug(`applied extra events, maxSequenceNo=${DailyLog.getMaxSequenceNo(result)}`)
  return result
}

/** Returns the event that starts the log of a day. */
export const createInitLog = (
  date: string,
  user: User,
  carrier: Carrier,
  logDay: LogDay = carrier,
) =>
  new InitLog({
    date,
    payload: new InitLog.Payload({
      carrier: DailyLogCarrier.fromCarrier(carrier).clone(pick(logDay, ['startTime', 'timezone'])),
      driver: DailyLogDriver.fromUser(user),
    }),
  })

/** Makes sure that new ELD events get higher numbers than this one. */
export function reserveEldNumbers(logs: DailyLogs, eldSequenceNo: number): DailyLogs {
  const newest = logs.at(-1)
  if (!newest || DailyLog.getMaxEldSequenceNo(logs) >= eldSequenceNo) return logs
  return [...logs.slice(0, -1), newest.clone({ maxEldSequenceNo: eldSequenceNo })]
}

function applyEvent(logs: DailyLogs, event: DailyLogEvent) {
  // The first event of the oldest log can have any number, because no events are missing before it.
  if (logs.length === 0 && event instanceof InitLog) return initLog(logs, event)
  const eldSequenceNo = event instanceof AddEldEvent ? event.payload.sequenceNo! - 1 : 0
  return dailyLogReducer(reserveEldNumbers(addEmptyEntries(logs, event), eldSequenceNo), event)
}

/**
 * Adds empty entries for a truck or user that only a damaged log had, so that the event isn't lost,
 * too.
 */
export function addEmptyEntries(logs: DailyLogs, event: DailyLogEvent): DailyLogs {
  const index = DailyLog.findIndexForDate(logs, event.date)
  if (index < 0) return logs
  const { userId, vehicleId } = getParticipants(event)
  const isUserKnown = !userId || logs.some(log => log.getUserByInstanceId(userId))
  const isVehicleKnown =
    !vehicleId || logs.slice(0, index + 1).some(log => log.getVehicleByInstanceId(vehicleId))
  if (isUserKnown && isVehicleKnown) return logs
  const log = logs[index]
  const user = isUserKnown ? [] : [new DailyLogUserInfo({ instanceId: userId })]
  const vehicle = isVehicleKnown ? [] : [new DailyLogVehicle({ instanceId: vehicleId })]
  const users = [...log.users, ...user]
  return replaceLog(logs, index, log.clone({ users, vehicles: [...log.vehicles, ...vehicle] }))
}

function getParticipants(event: DailyLogEvent) {
  if (event instanceof AddEldEvent) {
    const { originUserInstanceId: userId, vehicleInstanceId: vehicleId } = event.payload
    return { userId, vehicleId }
  }
  const vehicleId = event instanceof DisconnectVehicle ? event.payload.instanceId : null
  return { userId: null, vehicleId }
}
