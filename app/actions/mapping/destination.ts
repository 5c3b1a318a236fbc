import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { FoundStop } from 'app/services/navigation/types'
import type { AsyncAction } from 'app/types'
import { SELECT_DESTINATION } from './types'

const logger = getLogger('app.actions.mapping')

/** Half the size of the map section around a destination, in degrees. */
const halfFrame = 0.008

/** Shows the destination on the map. Null clears the destination. */
export const selectDestination =
  (stop: FoundStop | null): AsyncAction =>
  async ({ dispatch, mapping: { sdk } }) => {
    if (stop) {
      const { latitude, longitude } = stop
      try {
        await sdk.setConfigValue({ name: 'configChevronDisplay', value: 'chevronDisplayNone' })
        await sdk.setMapFrame(
          latitude - halfFrame,
          longitude - halfFrame,
          latitude + halfFrame,
          longitude + halfFrame,
        )
      } catch (error) {
        logger.info(`the map can't show the destination: ${describeError(error)}`)
      }
    }
    dispatch({ type: SELECT_DESTINATION, stop })
  }
