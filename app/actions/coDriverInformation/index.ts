/*
 * Manages the choice of a co-driver and the search for one. A search raises the busy flag, asks
 * the backend, stores the drivers found and lowers the flag again, even after an error. A
 * connection failure travels back as a value next to an empty list, so that the old results are
 * replaced before it is thrown. Other errors are thrown at once and leave the old results in
 * place.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { CoDriver } from 'app/models/log/DailyLogParts'
import { User } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'
import type { ActionContext, AsyncAction } from 'app/types'
import { SET_CO_DRIVER, SET_DRIVER_SEARCH_BUSY_FLAG, SET_FOUND_DRIVERS } from './types'

export * from './types'

const logger = getLogger('app.actions.coDriverInformation')

/** Selects a co-driver. Null clears the selection. */
export const setCoDriver = (coDriver: CoDriver | null) => ({ type: SET_CO_DRIVER, coDriver })

export const setFoundDrivers = (driverList: readonly CoDriver[]) => ({
  type: SET_FOUND_DRIVERS,
  driverList,
})

/**
 * Searches for other drivers of the carrier by name. If the backend can't be reached, clears the
 * results, then throws.
 */
export const searchForCoDrivers =
  (term?: string | null): AsyncAction =>
  async context => {
    const { dispatch, getState } = context
    logger.debug(`searching for co-drivers using the term "${term ?? ''}"`)
    dispatch(setBusy(true))
    try {
      const { drivers, connectionError } = await askBackend(term, context)
      // The current user is filtered out of the results, so drivers can't pick themselves.
      const { remoteId } = getState().user!
      dispatch(setFoundDrivers(drivers.filter(driver => driver.remoteId !== remoteId)))
      // Must come after the dispatch above, or the results of the previous search would stay.
      if (connectionError) throw connectionError
    } finally {
      dispatch(setBusy(false))
    }
  }

interface Answer {
  drivers: readonly User[]
  connectionError?: unknown
}

async function askBackend(
  term: string | null | undefined,
  { backend, getState }: ActionContext,
): Promise<Answer> {
  // Null or undefined clears the results without a call to the backend.
  if (term == null) return { drivers: [] }
  try {
    const accessToken = getAccessToken(getState())
    const rows = await backend.driverSearch(accessToken, term, getState().carrier!)
    return { drivers: rows.map(User.fromBackend) }
  } catch (connectionError) {
    if (!BackendError.matchesCode(connectionError, BackendError.ConnectionFailed)) {
      throw connectionError
    }
    logger.debug('Received connection failure error while searching for co-drivers.')
    return { drivers: [], connectionError }
  }
}

function setBusy(busy: boolean) {
  logger.debug(`updating driver search busy flag to ${busy}`)
  return { type: SET_DRIVER_SEARCH_BUSY_FLAG, busy }
}
