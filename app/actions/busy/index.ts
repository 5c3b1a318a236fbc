import { getLogger } from 'app/core/logging'
import type { AsyncAction, FunctionAction } from 'app/types'
import { CLEAR_BUSY_FLAG, SET_BUSY_FLAG } from './types'

export * from './types'

const logger = getLogger('app.actions.busy')

/**
 * Covers the screen with a spinner and the reason until the returned token is cleared. If there is
 * a `cancelAction`, the driver can cancel the work with it.
 */
export const setBusyFlag =
  (reason: string, cancelAction?: () => unknown): FunctionAction<number> =>
  ({ dispatch, getState }) => {
    const token = getState().busy.uniqueToken
    logger.trace(`setting busy flag for token=${token}`)
    dispatch({ type: SET_BUSY_FLAG, token, reason, cancelAction })
    return token
  }

export function clearBusyFlag(token: number) {
  logger.trace(`clearing busy flag for token=${token}`)
  return { type: CLEAR_BUSY_FLAG, token }
}

/** Shows the spinner with this reason while the action runs. */
export const withBusyFlag =
  <T>(
    reason: string,
    action: FunctionAction<T | Promise<T>>,
    cancelAction?: () => unknown,
  ): AsyncAction<T> =>
  async ({ dispatch }) => {
    const token = dispatch(setBusyFlag(reason, cancelAction))
    try {
      return await dispatch(action)
    } finally {
      dispatch(clearBusyFlag(token))
    }
  }
