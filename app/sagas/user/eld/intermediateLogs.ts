import { addEldEvent } from 'app/actions/dailyLog'
import { getIndicators, getVehicleValues } from 'app/actions/eld/eventValues'
import { NEW_DUTY_STATUS } from 'app/actions/eld/types'
import {
  VEHICLE_INIT_MOVING,
  VEHICLE_STARTED_MOVING,
  VEHICLE_STOPPED_MOVING,
} from 'app/actions/vehicle/types'
import { getLogger } from 'app/core/logging'
import { delay, getServices, race, take } from 'app/core/tasks'
import { formatInstant, toInstant } from 'app/core/time/instant'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { DailyLog, type ELDEvent, ELDEvents, type RawData } from 'app/models/ModelRegistry'
import { toLogTime } from 'app/models/vehicle/moduleClock'
import { putUntilStored } from '../putUntilStored'
import { getLogForTime } from './getLogForTime'
import { getPlainPosition } from './positions'
import { readMoment } from './readMoment'
import { type Moment, takeMoment } from './recordStatusAt'

const logger = getLogger('app.sagas.user.eld')

/** 49 CFR 395, subpart B, appendix A, 4.5.1.2. */
const intervalMs = 3_600_000
/** A vehicle that was due while it stood has left by then. */
const departureMs = 30_000
/** Timers may be early by a hair. */
const marginMs = 100
/** The phone's clock may be changed meanwhile. */
const maxWaitMs = 60_000

/** Records where a moving vehicle is, an hour after the last status or intermediate log. */
export function* generateIntermediateLogs() {
  const { getState } = yield* getServices()
  const isMoving = () => getState().vehicle?.isInMotion === true
  const getNow = () => toLogTime(getState().device.moduleClock, Temporal.Now.instant())
  const getNowMs = () => getNow().epochMilliseconds
  const findDueTime = () => {
    const { today } = getState().dailyLogs
    const last =
      today?.activeEldEvents.findLast(isStatusOrPosition) ?? today?.initialDutyStatusEvent
    return (last?.eventDateTime.epochMilliseconds ?? getNowMs()) + intervalMs
  }
  let dueTime = findDueTime()
  while (getState().vehicle) {
    logger.debug(`Next IntermediateLog at ${formatInstant(toInstant(dueTime))}`)
    if (!isMoving()) {
      const { type } = yield* take([VEHICLE_STARTED_MOVING, VEHICLE_INIT_MOVING, NEW_DUTY_STATUS])
      if (type === NEW_DUTY_STATUS) dueTime = findDueTime()
      else if (isMoving() && getNowMs() > dueTime) dueTime = getNowMs() + departureMs
      logger.debug(`generateIntermediateLogs: took ${type}`)
      continue
    }
    const waitMs = Math.min(Math.max(dueTime - getNowMs() + marginMs, 1), maxWaitMs)
    const { action } = yield* race({
      action: take([VEHICLE_STOPPED_MOVING, VEHICLE_INIT_MOVING, NEW_DUTY_STATUS]),
      pause: delay(waitMs),
    })
    logger.debug(`generateIntermediateLogs: race result=${action?.type ?? 'pause'}`)
    if (action?.type === NEW_DUTY_STATUS) dueTime = findDueTime()
    if (action || getNowMs() < dueTime || !getState().vehicle) continue
    // Late records may have brought a position meanwhile.
    const last = getState().dailyLogs.today?.activeEldEvents.findLast(isPosition)
    dueTime = (last?.eventDateTime.epochMilliseconds ?? 0) + intervalMs
    if (getNowMs() < dueTime) continue
    logger.debug('generating IntermediateLog')
    yield* recordIntermediateLog(takeMoment(getState(), getNow()))
    dueTime = getNowMs() + intervalMs
  }
}

const isPosition = ({ eventType }: ELDEvent) => eventType === EventType.IntermediateLog

const isStatusOrPosition = (event: ELDEvent) =>
  event.eventType === EventType.DutyStatusChange || isPosition(event)

/** Of a record that comes late the time was over before anybody could wait for it. */
export function* recordMissedPosition(record: RawData) {
  const { getState } = yield* getServices()
  const time = record.time!
  const last = DailyLog.findLastEvent(
    getState().dailyLogs.all,
    time,
    event => event.isActiveForDriver && isStatusOrPosition(event),
    true,
  )
  const lastTime = last?.eventDateTime.epochMilliseconds ?? Number.NEGATIVE_INFINITY
  if (time.epochMilliseconds - lastTime >= intervalMs)
    yield* recordIntermediateLog(yield* readMoment(record))
}

function* recordIntermediateLog({ time, vehicle, eld }: Moment) {
  const log = yield* getLogForTime(time)
  const { Normal, ReducedLocationPrecision } = EventCode.IntermediateLog
  const isPrivate = log.currentUseType === EventCode.UseTypeChange.APU
  const event = new ELDEvents.IntermediateLog({
    eventCode: isPrivate ? ReducedLocationPrecision : Normal,
    eventDateTime: time,
    eventRecordOrigin: EventRecordOrigin.Automatic,
    ...getIndicators(log),
    ...getVehicleValues(vehicle, log),
    ...getPlainPosition(eld),
  })
  yield* putUntilStored(addEldEvent(event, log.date))
}
