/*
 * Defines the typed actions that bring the selected co-driver, the search results and the search's
 * busy flag to the store.
 */
import { actionType } from 'app/core/store'
import type { CoDriver } from 'app/models/log/DailyLogParts'

export const SET_CO_DRIVER = actionType<{ coDriver: CoDriver | null }>(
  'coDriverInformation/SET_CO_DRIVER',
)
export const SET_FOUND_DRIVERS = actionType<{ driverList: readonly CoDriver[] }>(
  'coDriverInformation/SET_FOUND_DRIVERS',
)
export const SET_DRIVER_SEARCH_BUSY_FLAG = actionType<{ busy: boolean }>(
  'coDriverInformation/SET_DRIVER_SEARCH_BUSY_FLAG',
)
