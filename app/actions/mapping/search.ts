/*
 * Turns the driver's text into destinations on the map by way of the navigation SDK, and reports
 * progress through actions. A search first clears the old markers and any route preview, then
 * announces that it has begun, asks the SDK, and ends with one action that carries either results
 * or an error message. Failures in these steps share one catch block, so callers get undefined
 * instead of a rejection.
 */
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { SearchAnswer } from 'app/services/navigation/types'
import type { AsyncAction } from 'app/types'
import { endPreview } from './routes'
import {
  GEO_SEARCH_BEGAN,
  GEO_SEARCH_DONE,
  SET_READY_TO_ADD_STOPS,
  SET_SINGLE_SEARCH_STATUS,
} from './types'

const logger = getLogger('app.actions.mapping')

const tryAgain = 'Temporary search failure, please try again in a few moments.'

export const setReadyToAddStops = (isReadyToAddStops: boolean) => ({
  type: SET_READY_TO_ADD_STOPS,
  isReadyToAddStops,
})

export const setSingleSearchReady = (isSingleSearchReady: boolean) => ({
  type: SET_SINGLE_SEARCH_STATUS,
  isSingleSearchReady,
})

export const singleSearchInit =
  (): AsyncAction =>
  ({ mapping }) =>
    mapping.sdk.singleSearchInit()

/** Finds destinations that match the driver's text, and marks them on the map. */
export const singleSearch =
  (text: string): AsyncAction<SearchAnswer | undefined> =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    try {
      await sdk.clearImageSets()
      const { alternateRoutes, isCalculating } = getState().mapping
      // Routes that are still being calculated would lead to the old destination.
      if (alternateRoutes.length > 0 || isCalculating) await dispatch(endPreview())
      dispatch({ type: GEO_SEARCH_BEGAN })
      const answer = await sdk.singleSearch(text)
      logger.debug(`found ${answer.stops.length} stops: ${JSON.stringify(answer)}`)
      // Initializing again only helps a later search. This one still ends with the "try again"
      // message, because its answer holds an error.
      if (answer.error === 'singleSearchFailureInit') {
        dispatch(setSingleSearchReady(false))
        await dispatch(singleSearchInit())
      }
      // Throwing leads to the catch block below, so a failure that the SDK reports ends like one
      // that it throws.
      if (answer.error !== 'singleSearchOK') throw new Error(describeFailure(answer.error))
      await sdk.pauseNavigation()
      const ids = await sdk.addImageSet(answer.stops, 'map_marker_icon')
      // IDs are paired with stops by position, so both lists must have the same order.
      const results = answer.stops.map((stop, index) => ({ ...stop, id: ids[index] }))
      dispatch({ type: GEO_SEARCH_DONE, results, error: null })
      return answer
    } catch (error) {
      logger.info(`the search has failed: ${describeError(error)}`)
      dispatch({ type: GEO_SEARCH_DONE, results: [], error: toError(error).message })
      return undefined
    }
  }

const describeFailure = (error: SearchAnswer['error']) =>
  error === 'singleSearchFailureDataNotAvailable'
    ? 'Search failed because map data is missing or out-of-date.'
    : tryAgain
