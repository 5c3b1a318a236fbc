import {
  CANCEL_CONTINUE_PC,
  DISCONNECT,
  NEW_DUTY_STATUS,
  NEW_USE_TYPE,
  PROMPT_CONTINUE_PC,
  REPLY_CONTINUE_PC,
  setCurrentUseType,
} from 'app/actions/eld'
import { getChoiceTime } from 'app/actions/eld/changeTime'
import { VEHICLE_ENGINE_STOPPED, VEHICLE_STARTED_MOVING } from 'app/actions/vehicle/types'
import { getLogger } from 'app/core/logging'
import { isOfType } from 'app/core/store'
import { getServices, put, take } from 'app/core/tasks'
import { EventCode } from 'app/models/log/eldEventCodes'
import { putUntilStored } from '../putUntilStored'

const logger = getLogger('app.sagas.user.eld')

/** Asks whether personal conveyance goes on. A driver who drives off instead is on duty again. */
export function* handleAPUStart() {
  const endTime = yield* askWhenToEnd()
  const { Normal } = EventCode.UseTypeChange
  if (endTime) yield* putUntilStored(setCurrentUseType(Normal, null, false, null, null, endTime))
}

/** Null if it goes on. */
function* askWhenToEnd() {
  const { getState } = yield* getServices()
  try {
    yield* put({ type: PROMPT_CONTINUE_PC })
    const action = yield* take([
      VEHICLE_STARTED_MOVING,
      VEHICLE_ENGINE_STOPPED,
      REPLY_CONTINUE_PC,
      NEW_USE_TYPE,
      NEW_DUTY_STATUS,
      DISCONNECT,
    ])
    if (isOfType(action, VEHICLE_STARTED_MOVING))
      return action.record.time!.subtract({ seconds: 1 })
    const hasEnded = isOfType(action, REPLY_CONTINUE_PC) && !action.continuePC
    return hasEnded ? getChoiceTime(getState()) : null
  } finally {
    yield* put({ type: CANCEL_CONTINUE_PC })
    logger.debug('handleAPUStart done')
  }
}
