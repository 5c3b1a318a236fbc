import { actionType } from 'app/core/store'
import type { DailyLog, Vehicle } from 'app/models/ModelRegistry'
import type { EldState, LocationChanges } from 'app/reducers/eld'

/** The state at the moment when the connection to the module was lost. */
export interface DisconnectInfo {
  time: Temporal.Instant
  today: DailyLog | null
  vehicle: Vehicle | null
  eld: EldState
}

export const NEW_DUTY_STATUS = actionType('eld/NEW_DUTY_STATUS')
export const NEW_USE_TYPE = actionType('eld/NEW_USE_TYPE')
export const NEW_INACTIVE_DUTY_STATUS = actionType('eld/NEW_INACTIVE_DUTY_STATUS')
export const UPDATE_DEVICE_LOCATION = actionType<EldState['deviceLocation']>(
  'eld/UPDATE_DEVICE_LOCATION',
)
export const UPDATE_PHONE_LOCATION = actionType<EldState['phoneLocation']>(
  'eld/UPDATE_PHONE_LOCATION',
)
export const UPDATE_MAPPING_LOCATION = actionType<EldState['mappingLocation']>(
  'eld/UPDATE_MAPPING_LOCATION',
)
export const UPDATE_ELD_LOCATION = actionType<LocationChanges>('eld/UPDATE_ELD_LOCATION')
export const DISCONNECT = actionType<{ disconnectInfo?: DisconnectInfo }>('eld/DISCONNECT')
export const RECONNECTED = actionType<{ disconnectTime: Temporal.Instant }>('eld/RECONNECTED')
/** Entries that the driver had made for a time far ahead were withdrawn. */
export const ENTRIES_WITHDRAWN = actionType('eld/ENTRIES_WITHDRAWN')
/**
 * The logs that were missing since the login have arrived. According to the phone's own logs, the
 * driver wasn't driving.
 */
export const AWAITED_LOGS_ARRIVED = actionType('eld/AWAITED_LOGS_ARRIVED')
export const PROMPT_STOPPED_WHILE_DRIVING = actionType<{ secondsRemaining: number }>(
  'eld/PROMPT_STOPPED_WHILE_DRIVING',
)
export const CANCEL_STOPPED_WHILE_DRIVING = actionType('eld/CANCEL_STOPPED_WHILE_DRIVING')
export const REPLY_STOPPED_WHILE_DRIVING = actionType<{ continueDriving: boolean }>(
  'eld/REPLY_STOPPED_WHILE_DRIVING',
)
export const PROMPT_CONTINUE_PC = actionType('eld/PROMPT_CONTINUE_PC')
export const CANCEL_CONTINUE_PC = actionType('eld/CANCEL_CONTINUE_PC')
export const REPLY_CONTINUE_PC = actionType<{ continuePC: boolean }>('eld/REPLY_CONTINUE_PC')
