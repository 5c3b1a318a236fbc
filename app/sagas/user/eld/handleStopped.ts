import { STOPPED_ANSWER_SECONDS } from 'app/actions/eld'
import {
  CANCEL_STOPPED_WHILE_DRIVING,
  DISCONNECT,
  NEW_DUTY_STATUS,
  NEW_INACTIVE_DUTY_STATUS,
  PROMPT_STOPPED_WHILE_DRIVING,
  REPLY_STOPPED_WHILE_DRIVING,
} from 'app/actions/eld/types'
import {
  BEGIN_STOPPED_PROCESSING,
  VEHICLE_INIT_MOVING,
  VEHICLE_STARTED_MOVING,
} from 'app/actions/vehicle/types'
import { getLogger } from 'app/core/logging'
import { type Action, isOfType } from 'app/core/store'
import { delay, getServices, put, race, take } from 'app/core/tasks'
import { EventCode } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import { isDrivingNow } from 'app/models/log/specialUse'
import type { RawData } from 'app/models/ModelRegistry'
import { driveEndingHaltMs } from 'app/models/vehicle/motion'
import { readRecordContext } from './readRecordContext'
import { recordStatusAt } from './recordStatusAt'

const logger = getLogger('app.sagas.user.eld')

const { OnDuty } = EventCode.DutyStatusChange

/**
 * After a halt that is longer than this, driving has normally ended or the driver has chosen to
 * continue. This includes some seconds for saving the record.
 */
export const longestHaltMs = driveEndingHaltMs + 1000 * (STOPPED_ANSWER_SECONDS + 10)

const haltEndingTypes: readonly string[] = [
  VEHICLE_STARTED_MOVING,
  NEW_DUTY_STATUS,
  NEW_INACTIVE_DUTY_STATUS,
]

/**
 * Ends driving once the truck has been stopped for five minutes, unless the driver chooses to
 * continue.
 */
export function* handleStopped() {
  yield* race({ work: handleStops(), end: take(DISCONNECT) })
}

function* handleStops() {
  const { getState } = yield* getServices()
  while (true) {
    logger.trace('handleStopped top of loop')
    const { record, mode } = yield* take(BEGIN_STOPPED_PROCESSING)
    logger.trace('handleStopped starting 5-min timer')
    const endTime = record.time!.epochMilliseconds + driveEndingHaltMs
    const { end } = yield* race({ end: take(endsHalt), timeout: waitUntil(endTime) })
    if (end) continue
    const isPlaceholder = mode === 'SPECIAL USE TYPE'
    // The module's stored records may have ended the drive in the meantime.
    const { today } = getState().dailyLogs
    if (!isPlaceholder && !(today && isDrivingNow(today) && (yield* askWhetherStopped()))) continue
    // If the phone's storage is full, the truck may drive off before the status is saved. By then
    // it is out of date, so drop it.
    yield* race({
      end: recordStop(record, isPlaceholder),
      departure: take(VEHICLE_STARTED_MOVING),
    })
  }
}

function* recordStop(record: RawData, isPlaceholder: boolean) {
  yield* recordStatusAt(OnDuty, yield* readRecordContext(record), isPlaceholder)
}

/**
 * Waits in short steps, because timers pause while the phone sleeps and a long one would end too
 * late.
 */
function* waitUntil(time: number) {
  const { getState } = yield* getServices()
  const getRemainingMs = () => time - getLogNow(getState()).epochMilliseconds
  while (getRemainingMs() > 0) yield* delay(Math.min(getRemainingMs(), 1000))
}

/** Returns true if the truck has moved or the driver's status has changed. */
function endsHalt(action: Action) {
  if (isOfType(action, VEHICLE_INIT_MOVING)) return action.value === true
  return haltEndingTypes.includes(action.type)
}

/** Asks the driver whether driving has ended. Returns true if there is no answer in time. */
function* askWhetherStopped() {
  logger.trace('handleStopped starting 1-min timer')
  const startTime = Date.now()
  try {
    while (true) {
      const passedMs = Date.now() - startTime
      const secondsRemaining = Math.max(0, STOPPED_ANSWER_SECONDS - Math.floor(passedMs / 1000))
      yield* put({ type: PROMPT_STOPPED_WHILE_DRIVING, secondsRemaining })
      if (secondsRemaining === 0) {
        logger.trace('handleStopped setting OnDuty because 1-min timer expired')
        return true
      }
      const { action } = yield* race({
        action: take([REPLY_STOPPED_WHILE_DRIVING, VEHICLE_STARTED_MOVING, NEW_DUTY_STATUS]),
        nextSecond: delay(1000 - (passedMs % 1000)),
      })
      if (!action) continue
      if (!isOfType(action, REPLY_STOPPED_WHILE_DRIVING)) {
        logger.trace('handleStopped moved or DS changed')
        return false
      }
      logger.trace(`handleStopped got user response continue=${action.continueDriving}`)
      return !action.continueDriving
    }
  } finally {
    yield* put({ type: CANCEL_STOPPED_WHILE_DRIVING })
  }
}
