import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { sayMessage } from 'app/services/voice'
import type { AsyncAction } from 'app/types'
import { SHOW_ROUTE_LIMITS } from './types'

const logger = getLogger('app.actions.mapping')

/** The warning about routes that the navigation has calculated. */
export const routeLimits =
  "They don't account for bridge heights, weight limits or new closures. Watch the signs."

export const showRouteLimits = (areRouteLimitsShown: boolean) => ({
  type: SHOW_ROUTE_LIMITS,
  areRouteLimitsShown,
})

/**
 * Shows and reads aloud the limits of routes to drivers who are guided along a trip. They don't
 * choose a route, so they never see the preview.
 */
export const announceRouteLimits =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    dispatch(showRouteLimits(true))
    if (getState().mapping.voiceMuted) return
    // Don't wait for the speech, because it takes longer than a trip can wait.
    sayMessage(`Truck routes: ${routeLimits}`).catch(error =>
      logger.debug(`the limits of routes were not said: ${describeError(error)}`),
    )
  }
