/*
 * Defines the types of the app's actions together with their payloads, which sit next to `type` in
 * the action itself, as in `{ type: SET_ONLINE_FLAG, isOnline }`.
 */
import { actionType } from 'app/core/store'
import type { FcmMessage } from 'app/models/FcmMessage'
import type { LoadingState } from 'app/models/LoadingState'
import type { AppInstall } from 'app/services/backend/types'

/** The times of the backend and the phone when a response arrived. */
export interface TimeSample {
  backendTime: Temporal.Instant
  systemTime: Temporal.Instant
}

export const SET_APP_STATE = actionType<{ appState: string }>('app/SET_APP_STATE')
export const SET_FATAL_ERROR = actionType<{ error: Error }>('app/SET_FATAL_ERROR')
export const SET_ONLINE_FLAG = actionType<{ isOnline: boolean }>('app/SET_ONLINE_FLAG')
export const SET_IDLE_TIMER_DISABLED = actionType<{ disabled: boolean }>(
  'app/SET_IDLE_TIMER_DISABLED',
)
export const SET_LOADING_STATE = actionType<{ loadingState: LoadingState }>('app/SET_LOADING_STATE')
export const SET_APP_INSTALL = actionType<{ appInstall: AppInstall | null }>('app/SET_APP_INSTALL')
export const SET_FCM_TOKEN = actionType<{ token: string | null }>('app/SET_FCM_TOKEN')
/**
 * `uptimeMs` is read from a clock that can't be set, which later reveals whether the phone's clock
 * was set back. `didSaveValue` is true if the storage holds this sample, whether just saved or
 * restored.
 */
export const SET_LAST_BACKEND_PING = actionType<
  TimeSample & { uptimeMs: number; didSaveValue: boolean }
>('app/SET_LAST_BACKEND_PING')
export const REGISTER_APP_INSTALL_START = actionType('app/REGISTER_APP_INSTALL_START')
/**
 * Also dispatched after a failure, so whoever waits for it must check `appInstall`.
 */
export const REGISTER_APP_INSTALL_FINISHED = actionType('app/REGISTER_APP_INSTALL_FINISHED')
export const REMOTE_MESSAGE_RECEIVED = actionType<{ message: FcmMessage }>(
  'app/REMOTE_MESSAGE_RECEIVED',
)
