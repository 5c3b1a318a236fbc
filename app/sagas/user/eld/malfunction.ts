import { addEldEvent, SET_LOGS } from 'app/actions/dailyLog'
import { NEW_STORED_RECORD } from 'app/actions/device'
import { SET_VEHICLE } from 'app/actions/vehicle'
import { getLogger } from 'app/core/logging'
import { type Action, isOfType } from 'app/core/store'
import { call, delay, getServices, race, take } from 'app/core/tasks'
import {
  EventCode,
  EventRecordOrigin,
  EventType,
  MalfunctionDiagnosticCode,
} from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { getLogNow } from 'app/models/log/logClock'
import { getRecordingTime } from 'app/models/log/recordingTime'
import { measureUnidentifiedDriving } from 'app/models/log/unidentifiedDriving'
import { DailyLog, type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import { getRawDataByTime } from 'app/services/localStorage/rawData'
import { retryUntilStored } from '../retryUntilStored'
import { getLogForTime } from './getLogForTime'

const logger = getLogger('app.sagas.user.malfunction')

const minuteMs = 60_000
const firstCheckMs = 10_000
const positionCheckMs = 10 * minuteMs
/** Records reach the database a moment after they are announced. */
const storingMs = 10
const logCheckMs = 55_000

// 49 CFR 395, subpart B, appendix A, 4.6.1.
const maxGpsLossMs = 60 * minuteMs
const maxUnidentifiedMs = 30 * minuteMs
const fewUnidentifiedMs = 15 * minuteMs
/** A timing malfunction stays in force for more than 24 full hours. */
const timingMs = 25 * 60 * minuteMs
const checkedDays = 7

/** Records a malfunction if the position was missing for too long within a day, and its end. */
export function* watchPosition() {
  yield* delay(firstCheckMs)
  while (true) {
    yield* checkPosition()
    yield* race({ pause: delay(positionCheckMs), news: take([SET_VEHICLE, isGpsLoss]) })
    yield* delay(storingMs)
  }
}

/** Records what is wrong with the driver's logs, and when it is resolved. */
export function* watchELDEvents() {
  while (true) {
    yield* checkLogs()
    yield* race({ pause: delay(logCheckMs), change: take(SET_LOGS) })
  }
}

const isGpsLoss = (action: Action) =>
  isOfType(action, NEW_STORED_RECORD) && action.record.type === RawDataType.GPSLoss

function* checkPosition() {
  const { db, getState } = yield* getServices()
  const { device, vehicle } = getState()
  const deviceId = device.connectedTo?.id
  if (!deviceId || !vehicle?.instanceId) return
  const now = Temporal.Now.instant()
  const from = now.subtract({ hours: 24 })
  const losses = yield* call(() =>
    db.dispatch(getRawDataByTime(deviceId, from, now, RawDataType.GPSLoss)),
  )
  const lossMs = losses.reduce((sum, { duration, time }) => {
    const sinceFrom = time!.epochMilliseconds - from.epochMilliseconds
    return sum + Math.min(duration ?? 0, sinceFrom)
  }, 0)
  logger.debug(`calulated ${lossMs} ms of GPS loss`)
  const isFailing = lossMs > maxGpsLossMs
  yield* follow('PositioningCompliance', isFailing, !isFailing)
}

function* checkLogs() {
  const { getState } = yield* getServices()
  const { dailyLogs, user, vehicle } = getState()
  const { all, today } = dailyLogs
  if (!today || !vehicle?.instanceId) return
  const firstDate = LogDate.offset(today.date, -checkedDays)
  const logs = user?.exemptFromHosRules ? [] : all.filter(({ date }) => date >= firstDate)

  const isIncomplete = logs.some(log => log.activeEldEvents.some(lacksPlace))
  yield* follow('DataMissingDiagnostic', isIncomplete, !isIncomplete)

  const { totalMs, mostInDayMs } = measureUnidentifiedDriving(logs)
  yield* follow(
    'UnidentifiedDrivingDataDiagnostic',
    mostInDayMs > maxUnidentifiedMs,
    totalMs <= fewUnidentifiedMs,
  )

  const wrongTime = findTimingMalfunction(all, today.date)?.eventDateTime.epochMilliseconds ?? 0
  yield* follow(
    'TimingCompliance',
    false,
    getLogNow(getState()).epochMilliseconds - wrongTime >= timingMs,
  )
}

function lacksPlace({ eventType, latitude, locationDescription }: ELDEvent) {
  const hasPosition = !['M', 'X', 'E'].includes(`${latitude}`)
  return eventType === EventType.DutyStatusChange && !hasPosition && !locationDescription
}

function findTimingMalfunction(logs: readonly DailyLog[], today: string) {
  const firstDate = LogDate.offset(today, -2)
  return logs
    .filter(({ date }) => date >= firstDate)
    .flatMap(log => log.eldEvents)
    .findLast(
      ({ eventType, eventCode, malfunctionDiagnosticCode }) =>
        eventType === EventType.Malfunction &&
        eventCode === EventCode.Malfunction.ELDMalfunctionLogged &&
        malfunctionDiagnosticCode === MalfunctionDiagnosticCode.TimingCompliance,
    )
}

/** Records that a condition has occurred, or that an active one has ended. */
function* follow(name: keyof typeof MalfunctionDiagnosticCode, hasCome: boolean, hasGone: boolean) {
  const { getState } = yield* getServices()
  const { carrier, dailyLogs, vehicle } = getState()
  const eventDateTime = getRecordingTime(dailyLogs.all, getLogNow(getState()))
  // If the clock was set back, today's log starts after the event and would never include it.
  const currentDate = DailyLog.getDateForTime(dailyLogs.all, carrier!, eventDateTime)
  const log = dailyLogs.byDate[currentDate] ?? dailyLogs.today!
  const { currentActiveDiagnostics, currentActiveMalfunctions } = log
  const code = MalfunctionDiagnosticCode[name]
  const isInForce = [...currentActiveDiagnostics, ...currentActiveMalfunctions].includes(code)
  if (!(isInForce ? hasGone : hasCome)) return
  const change = isInForce ? 'Cleared' : 'Logged'
  const kind = name.endsWith('Diagnostic') ? 'DataDiagnosticEvent' : 'ELDMalfunction'
  logger.debug(`Adding ${kind}${change} for ${name}`)
  const { date } = yield* getLogForTime(eventDateTime)
  const event = new ELDEvents.Malfunction({
    eventCode: EventCode.Malfunction[`${kind}${change}`],
    malfunctionDiagnosticCode: code,
    eventDateTime,
    eventRecordOrigin: EventRecordOrigin.Automatic,
    vehicleInstanceId: vehicle?.instanceId,
    totalVehicleMiles: vehicle?.vehicleMiles,
    totalEngineHours: vehicle?.engineHours,
  })
  yield* retryUntilStored(addEldEvent(event, date))
}
