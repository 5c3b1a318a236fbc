/*
 * Keeps the state that belongs to the app itself and not to one driver, such as registration,
 * connectivity, loading and the last comparison with the backend's clock. It uses the plain
 * `createReducer` and has no handler for `USER_RESET`, so a change of driver doesn't empty it. The
 * handlers copy the slice and replace a single field.
 */
import {
  REGISTER_APP_INSTALL_FINISHED,
  REGISTER_APP_INSTALL_START,
  SET_APP_INSTALL,
  SET_APP_STATE,
  SET_FATAL_ERROR,
  SET_FCM_TOKEN,
  SET_IDLE_TIMER_DISABLED,
  SET_LAST_BACKEND_PING,
  SET_LOADING_STATE,
  SET_ONLINE_FLAG,
  type TimeSample,
} from 'app/actions/app/types'
import { createReducer, on } from 'app/core/store'
import { LoadingState } from 'app/models/LoadingState'
import type { AppInstall } from 'app/services/backend/types'

export interface BackendPing extends TimeSample {
  /** When the sample was taken or restored, by a clock that can't be set. */
  uptimeMs: number
  /**
   * The system time of the last ping that saved a value, or null before the first. A ping that
   * saved nothing carries it over: after a save at 10:00, a plain ping at 10:05 leaves 10:00 here.
   */
  lastSaveTime: Temporal.Instant | null
}

export interface AppSlice {
  /** Null until this installation is registered with the backend. */
  appInstall: AppInstall | null
  /**
   * The finish action changes only this flag. The result arrives separately, through
   * `SET_APP_INSTALL`.
   */
  isRegisteringAppInstall: boolean
  isOnline: boolean
  isIdleTimerDisabled: boolean
  /**
   * Once this is set, no action clears it.
   */
  fatalError: Error | null
  loadingState: LoadingState
  lastBackendPing: BackendPing | null
  /** The platform's name for the app's state: "active" in the foreground. */
  state: string
  fcmToken: string | null
}

/**
 * Assumes a connection and the foreground until an action says otherwise.
 */
const initialState: AppSlice = {
  appInstall: null,
  isRegisteringAppInstall: false,
  isOnline: true,
  isIdleTimerDisabled: false,
  fatalError: null,
  loadingState: LoadingState.PRE_INIT,
  lastBackendPing: null,
  state: 'active',
  fcmToken: null,
}

export const appReducer = createReducer<AppSlice>(
  [
    on(SET_APP_STATE, (slice, { appState }) => ({ ...slice, state: appState })),
    // Keep the first error, because later ones are its consequences.
    on(SET_FATAL_ERROR, (slice, { error }) =>
      slice.fatalError ? slice : { ...slice, fatalError: error },
    ),
    on(SET_IDLE_TIMER_DISABLED, (slice, { disabled }) => ({
      ...slice,
      isIdleTimerDisabled: disabled,
    })),
    on(SET_ONLINE_FLAG, (slice, { isOnline }) => ({ ...slice, isOnline })),
    on(SET_APP_INSTALL, (slice, { appInstall }) => ({ ...slice, appInstall })),
    on(SET_FCM_TOKEN, (slice, { token }) => ({ ...slice, fcmToken: token })),
    on(SET_LAST_BACKEND_PING, (slice, { backendTime, systemTime, uptimeMs, didSaveValue }) => ({
      ...slice,
      lastBackendPing: {
        backendTime,
        systemTime,
        uptimeMs,
        lastSaveTime: didSaveValue ? systemTime : (slice.lastBackendPing?.lastSaveTime ?? null),
      },
    })),
    on(REGISTER_APP_INSTALL_START, slice => ({ ...slice, isRegisteringAppInstall: true })),
    on(REGISTER_APP_INSTALL_FINISHED, slice => ({ ...slice, isRegisteringAppInstall: false })),
    on(SET_LOADING_STATE, (slice, { loadingState }) => ({ ...slice, loadingState })),
  ],
  initialState,
)
