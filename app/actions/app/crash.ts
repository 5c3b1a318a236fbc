import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { createRoutine } from 'app/core/store'
import { crashReporter } from 'app/platform/crashReporter'
import type { AsyncAction } from 'app/types'
import { SET_FATAL_ERROR } from './types'

const logger = getLogger('app.actions.app')

/** Stops every task. Resolves once the signal to stop has reached all of them. */
export const crashRoutine = createRoutine<[error: unknown]>('app/CRASH_ROUTINE')

export const setFatalError = (error: Error) => ({ type: SET_FATAL_ERROR, error })

/**
 * Puts the app into the fatal state, but only once. Always throws, so that the caller doesn't
 * continue.
 */
export const crash =
  (thrown: unknown): AsyncAction<never> =>
  async ({ dispatch, getState }) => {
    const error = toError(thrown)
    if (getState().app.fatalError) {
      logger.debug(`ignoring error=${error.name}, already in a fatal state`)
    } else {
      logger.error(`crashing with unhandled error=${describeError(error)}, stack=${error.stack}`)
      dispatch(setFatalError(error))
      crashReporter.captureException(error)
      await dispatch(crashRoutine(error))
    }
    throw new Error(`app crashed from error=${describeError(error)}`)
  }
