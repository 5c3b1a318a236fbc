/*
 * Creates the actions for the app's loading state, foreground state, connectivity and idle timer.
 * The loading state is a plain action, while the others are functions that first compare the new
 * value with the store. If nothing has changed, they return early, so repeated reports from the
 * platform cause neither log entries nor actions.
 */
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { LoadingState } from 'app/models/LoadingState'
import { idleTimer } from 'app/platform/idleTimer'
import type { FunctionAction } from 'app/types'
import { SET_APP_STATE, SET_IDLE_TIMER_DISABLED, SET_LOADING_STATE, SET_ONLINE_FLAG } from './types'

const logger = getLogger('app.actions.app')

export function setLoadingState(loadingState: LoadingState) {
  logger.info(`app loading state=${loadingState.name}`)
  return { type: SET_LOADING_STATE, loadingState }
}

/** Sets the app's state, as reported by the platform's `foreground`. */
export const setAppState =
  (appState: string): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    if (appState === getState().app.state) return
    logger.info(`app entered state=${appState}`)
    dispatch({ type: SET_APP_STATE, appState })
  }

export const setOnlineFlag =
  (isOnline: boolean): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    if (isOnline === getState().app.isOnline) return
    logger.info(`app connectivity changed, isOnline=${isOnline}`)
    dispatch({ type: SET_ONLINE_FLAG, isOnline })
  }

/** Keeps the screen on, or lets the phone turn it off again. */
export const setIdleTimerDisabled =
  (disabled: boolean): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    if (disabled === getState().app.isIdleTimerDisabled) return
    logger.info(`setting app idle timer disabled=${disabled}`)
    // The request isn't awaited, so the action below is dispatched even if the platform refuses.
    // The catch keeps such a failure from becoming an unhandled rejection.
    idleTimer.setDisabled(disabled).catch(error => {
      logger.debug(`the idle timer stays as it is, error=${describeError(error)}`)
    })
    dispatch({ type: SET_IDLE_TIMER_DISABLED, disabled })
  }
