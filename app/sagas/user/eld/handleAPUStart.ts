import { updateDeviceInfo } from 'app/actions/device'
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
import { formatInstant } from 'app/core/time/instant'
import { isConveyanceInDoubt } from 'app/models/log/conveyance'
import { EventCode } from 'app/models/log/eldEventCodes'
import type { RawData } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { retryUntilStored } from '../retryUntilStored'
import { getLatestTime } from './engineEvents'

const logger = getLogger('app.sagas.user.eld')

const { Normal } = EventCode.UseTypeChange

/** Asks the driver whether to continue personal conveyance after an engine start. */
export function* handleAPUStart() {
  const { getState } = yield* getServices()
  const reply = yield* askWhetherToContinue()
  if (!reply) return
  const time = getChoiceTime(getState())
  if (!reply.continuePC) yield* endConveyance(time)
  else yield* retryUntilStored(updateDeviceInfo({ conveyanceContinuedAt: formatInstant(time) }))
}

/** Returns null if something other than the driver's answer has settled the question. */
function* askWhetherToContinue() {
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
    return isOfType(action, REPLY_CONTINUE_PC) ? action : null
  } finally {
    yield* put({ type: CANCEL_CONTINUE_PC })
    logger.debug('handleAPUStart done')
  }
}

export function* endConveyance(time: Temporal.Instant) {
  yield* retryUntilStored(setCurrentUseType(Normal, null, false, null, null, time))
}

/** Returns true if the truck's next move ends personal conveyance. */
export function isCurrentConveyanceInDoubt(state: State, record: RawData) {
  const { dailyLogs, device, vehicle } = state
  const { conveyanceContinuedAt } = device.connectedTo?.deviceInfo ?? {}
  const time = getLatestTime(state, record)
  return isConveyanceInDoubt(dailyLogs.all, time, vehicle?.remoteId, conveyanceContinuedAt)
}
