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
import { getLogNow } from 'app/models/log/logClock'
import { DailyLog, type ELDEvent, ELDEvents, type RawData } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { retryUntilStored } from '../retryUntilStored'
import { getLogForTime } from './getLogForTime'
import { getPlainPosition } from './positions'
import { readRecordContext } from './readRecordContext'
import { getRecordContext, type RecordContext } from './recordStatusAt'

const logger = getLogger('app.sagas.user.eld')

/** 49 CFR 395, subpart B, appendix A, 4.5.1.2. */
const intervalMs = 3_600_000
/**
 * How long an overdue intermediate log waits after the truck has started moving, so that the truck
 * has left its parking spot.
 */
const departureMs = 30_000
/** Timers may fire slightly early. */
const marginMs = 100
/** The phone's clock may be changed in the meantime. */
const maxWaitMs = 60_000

/** Records the position of a moving truck an hour after the last status or intermediate log. */
export function* generateIntermediateLogs() {
  const { getState } = yield* getServices()
  let dueMs = findDueMs(getState())
  while (getState().vehicle) {
    logger.debug(`Next IntermediateLog at ${formatInstant(toInstant(dueMs))}`)
    dueMs = yield* getState().vehicle?.isInMotion ? followDrive(dueMs) : awaitDeparture(dueMs)
  }
}

/**
 * Waits until the truck moves. Returns when the next intermediate log is due, as `followDrive`
 * does.
 */
function* awaitDeparture(dueMs: number) {
  const { getState } = yield* getServices()
  const { type } = yield* take([VEHICLE_STARTED_MOVING, VEHICLE_INIT_MOVING, NEW_DUTY_STATUS])
  if (type === NEW_DUTY_STATUS) return findDueMs(getState())
  const nowMs = getLogNow(getState()).epochMilliseconds
  return getState().vehicle?.isInMotion && nowMs > dueMs ? nowMs + departureMs : dueMs
}

function* followDrive(dueMs: number) {
  const { getState } = yield* getServices()
  const remainingMs = dueMs - getLogNow(getState()).epochMilliseconds
  const { change } = yield* race({
    change: take([VEHICLE_STOPPED_MOVING, VEHICLE_INIT_MOVING, NEW_DUTY_STATUS]),
    pause: delay(Math.min(Math.max(remainingMs + marginMs, 1), maxWaitMs)),
  })
  if (change?.type === NEW_DUTY_STATUS) return findDueMs(getState())
  const now = getLogNow(getState())
  if (change || now.epochMilliseconds < dueMs || !getState().vehicle) return dueMs
  // A late record may have added a position in the meantime.
  const last = getState().dailyLogs.today?.activeEldEvents.findLast(isPosition)
  const nextMs = (last?.eventDateTime.epochMilliseconds ?? 0) + intervalMs
  if (now.epochMilliseconds < nextMs) return nextMs
  logger.debug('generating IntermediateLog')
  yield* recordIntermediateLog(getRecordContext(getState(), now))
  return now.epochMilliseconds + intervalMs
}

function findDueMs(state: State) {
  const { today } = state.dailyLogs
  const last = today?.activeEldEvents.findLast(isStatusOrPosition) ?? today?.initialDutyStatusEvent
  return (last?.eventDateTime ?? getLogNow(state)).epochMilliseconds + intervalMs
}

const isPosition = ({ eventType }: ELDEvent) => eventType === EventType.IntermediateLog

const isStatusOrPosition = (event: ELDEvent) =>
  event.eventType === EventType.DutyStatusChange || isPosition(event)

/** Records the position that was due before a late record arrived. */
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
    yield* recordIntermediateLog(yield* readRecordContext(record))
}

function* recordIntermediateLog({ time, vehicle, eld }: RecordContext) {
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
  yield* retryUntilStored(addEldEvent(event, log.date))
}
