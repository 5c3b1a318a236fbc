import { DISCONNECT, type DisconnectInfo, REPLY_STOPPED_WHILE_DRIVING } from 'app/actions/eld/types'
import {
  BEGIN_STOPPED_PROCESSING,
  VEHICLE_ENGINE_STARTED,
  VEHICLE_ENGINE_STOPPED,
  VEHICLE_INIT_ENGINE,
  VEHICLE_INIT_MOVING,
  VEHICLE_KEEPS_MOVING,
  VEHICLE_STARTED_MOVING,
  VEHICLE_STOPPED_MOVING,
  VEHICLE_WAS_MOVING,
} from 'app/actions/vehicle/types'
import { getLogger } from 'app/core/logging'
import { isOfType } from 'app/core/store'
import {
  actionChannel,
  flush,
  getServices,
  join,
  put,
  type TaskHandle,
  take,
  thread,
} from 'app/core/tasks'
import { isBefore } from 'app/core/time/instant'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import {
  isDrivingNow,
  isInSpecialUse,
  needsPlaceholderDriving,
  type StopMode,
  stopProcessingMode,
} from 'app/models/log/specialUse'
import { DailyLog, type RawData } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { recordEngineEvent } from './engineEvents'
import { endConveyance, handleAPUStart, isCurrentConveyanceInDoubt } from './handleAPUStart'
import { longestHaltMs } from './handleStopped'
import { recordMissedPosition } from './intermediateLogs'
import { noticeSeconds } from './link'
import { readRecordContext } from './readRecordContext'
import { getRecordContext, type RecordContext, recordStatusAt } from './recordStatusAt'

const logger = getLogger('app.sagas.user.eld')

const { Driving, OnDuty } = EventCode.DutyStatusChange

const initially = ' (via VEHICLE_INIT_MOVING)'

/** Records driving and engine events in the log until the connection ends. */
export function* watchMotion() {
  const { getState } = yield* getServices()
  const actions = yield* actionChannel([
    VEHICLE_INIT_MOVING,
    VEHICLE_KEEPS_MOVING,
    VEHICLE_STARTED_MOVING,
    VEHICLE_STOPPED_MOVING,
    VEHICLE_WAS_MOVING,
    VEHICLE_INIT_ENGINE,
    VEHICLE_ENGINE_STARTED,
    VEHICLE_ENGINE_STOPPED,
    REPLY_STOPPED_WHILE_DRIVING,
    DISCONNECT,
  ])
  // While the phone's storage is full, actions pile up here.
  const queue = yield* flush(actions)
  let lastStop: RecordContext | null = null
  let goesOnDriving = false
  let prompt: TaskHandle | undefined

  while (true) {
    const action = queue.shift() ?? (yield* take(actions))
    queue.push(...(yield* flush(actions)))
    logger.trace(`watchMotion got ${action.type}`)
    if (isOfType(action, DISCONNECT)) return yield* endDriving(lastStop, action.disconnectInfo)
    if (isOfType(action, REPLY_STOPPED_WHILE_DRIVING)) {
      goesOnDriving = action.continueDriving
      continue
    }
    const { record } = action
    if (!record) continue

    if (isOfType(action, VEHICLE_INIT_MOVING)) {
      if (action.value) {
        yield* recordMotion(record, initially, true)
      } else {
        yield* announceStop(record, true)
      }
    } else if (action.type === VEHICLE_KEEPS_MOVING) {
      const { today } = getState().dailyLogs
      if (today && !isInSpecialUse(today)) yield* recordMotion(record, ' (under way)')
    } else if (action.type === VEHICLE_WAS_MOVING) {
      yield* recordMissedPosition(record)
    } else if (action.type === VEHICLE_STARTED_MOVING) {
      if (lastStop && !goesOnDriving) yield* endMissedHalt(lastStop, record)
      lastStop = null
      // The driver may have just answered. Wait until the answer is recorded.
      if (prompt) yield* join(prompt)
      yield* recordMotion(record)
    } else if (action.type === VEHICLE_STOPPED_MOVING) {
      lastStop = yield* readRecordContext(record)
      goesOnDriving = false
      const hasLeft = queue.some(({ type }) => type === VEHICLE_STARTED_MOVING)
      if (!hasLeft) yield* announceStop(record)
    } else if (action.type === VEHICLE_ENGINE_STARTED || isOfType(action, VEHICLE_INIT_ENGINE)) {
      const isRunning = !isOfType(action, VEHICLE_INIT_ENGINE) || action.value
      if (isRunning && !prompt?.isRunning() && isCurrentConveyanceInDoubt(getState(), record)) {
        logger.debug('watchMotion invoking handleAPUStart')
        prompt = yield* thread(handleAPUStart)
      }
      // Engine events from before the connection come from the module's stored records.
      if (action.type === VEHICLE_ENGINE_STARTED) yield* recordEngineEvent(record, true)
    } else {
      const mode = getStopMode(getState())
      yield* recordEngineEvent(record, false)
      if (mode) yield* endDrive(yield* readRecordContext(record), mode)
    }
  }
}

/**
 * Ends driving at a long halt after which the phone didn't ask the driver, because it was asleep or
 * full.
 */
function* endMissedHalt(stop: RecordContext, departure: RawData) {
  const { getState } = yield* getServices()
  const haltMs = departure.time!.epochMilliseconds - stop.time.epochMilliseconds
  if (haltMs > longestHaltMs && getStopMode(getState()) === 'NORMAL' && isLast(stop, getState()))
    yield* endDrive(stop, 'NORMAL')
}

/**
 * Returns false if the log has a later status, for example from records that the module stored
 * while the connection was lost.
 */
function isLast(stop: RecordContext, state: State) {
  const status = DailyLog.findLastEvent(
    state.dailyLogs.all,
    getLogNow(state),
    event => event.eventType === EventType.DutyStatusChange && event.isActiveForDriver,
  )
  return !status || !isBefore(stop.time, status.eventDateTime)
}

function* recordMotion(record: RawData, cause = '', wasAlreadyMoving = false) {
  const { getState } = yield* getServices()
  if (isCurrentConveyanceInDoubt(getState(), record)) {
    // End it a second before the drive, so that the drive isn't part of it. If the truck was
    // already moving, end it now: the driver is asked about the unseen part of the drive.
    yield* endConveyance(record.time!.subtract({ seconds: wasAlreadyMoving ? 0 : 1 }))
  }
  const context = yield* readRecordContext(record)
  const { today, all } = getState().dailyLogs
  if (!today) return
  const isPlaceholder = needsPlaceholderDriving(today, all)
  if (!isPlaceholder && isInSpecialUse(today)) return
  const action = isPlaceholder ? 'create inactive Driving' : 'set duty status to Driving'
  if (!isDrivingNow(today)) logger.debug(`watchMotion ${action}${cause}`)
  // Record this even if the driver is already driving, because the end of the last drive may be
  // about to reach the log.
  yield* recordStatusAt(Driving, context, isPlaceholder)
}

function* announceStop(record: RawData, isInitial = false) {
  const { getState } = yield* getServices()
  const { today, all } = getState().dailyLogs
  const mode = today && stopProcessingMode(today, isInitial ? all : undefined)
  if (!mode) return
  logger.debug(
    `watchMotion dispatching BEGIN_STOPPED_PROCESSING${isInitial ? initially : ''} mode=${mode}`,
  )
  yield* put({ type: BEGIN_STOPPED_PROCESSING, record, mode })
}

/** Ends driving with the connection, because the rest of the drive is unknown. */
function* endDriving(lastStop: RecordContext | null, info?: DisconnectInfo) {
  const { getState } = yield* getServices()
  const mode = getStopMode(getState())
  if (!mode) return
  logger.debug(`creating${mode === 'NORMAL' ? '' : ' inactive'} OnDuty due to disconnect`)
  const hasStopped = lastStop !== null && isLast(lastStop, getState())
  yield* endDrive(hasStopped ? lastStop : findLoss(getState(), info), mode)
}

function findLoss(state: State, info?: DisconnectInfo): RecordContext {
  const { today } = state.dailyLogs
  const now = { ...getRecordContext(state, getLogNow(state)), today }
  const loss = info?.vehicle?.isInMotion ? info : now
  const time = loss.time.subtract({ seconds: noticeSeconds })
  const begin = loss.today?.startTime
  const isAtBegin = begin && isBefore(time, begin) && !isBefore(loss.time, begin)
  return { ...loss, time: isAtBegin ? begin : time }
}

const endDrive = (context: RecordContext, mode: StopMode) =>
  recordStatusAt(OnDuty, context, mode === 'SPECIAL USE TYPE')

/** Returns how to end the current driving, or null if there is none. */
export const getStopMode = ({ dailyLogs: { today, all } }: State) =>
  today && stopProcessingMode(today, all)
