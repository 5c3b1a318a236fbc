/*
 * Stores the chosen co-driver, the drivers to choose from and a busy flag for the search. The
 * three actions are independent: new search results don't clear the choice, and they don't end the
 * busy state either.
 */
import {
  SET_CO_DRIVER,
  SET_DRIVER_SEARCH_BUSY_FLAG,
  SET_FOUND_DRIVERS,
} from 'app/actions/coDriverInformation/types'
import { createReducer, on } from 'app/core/store'
import type { CoDriver } from 'app/models/log/DailyLogParts'

export interface CoDriverInformationState {
  /**
   * Null until a co-driver is set. The choice needn't be among `foundDrivers`.
   */
  coDriver: CoDriver | null
  isRequestingDriverSearch: boolean
  /** The results of the latest search, or the drivers that a screen offers. */
  foundDrivers: readonly CoDriver[]
}

export const coDriverInformationWizardReducer = createReducer<CoDriverInformationState>(
  [
    on(SET_CO_DRIVER, (state, { coDriver }) => ({ ...state, coDriver })),
    on(SET_FOUND_DRIVERS, (state, { driverList }) => ({ ...state, foundDrivers: driverList })),
    on(SET_DRIVER_SEARCH_BUSY_FLAG, (state, { busy }) => ({
      ...state,
      isRequestingDriverSearch: busy,
    })),
  ],
  { coDriver: null, isRequestingDriverSearch: false, foundDrivers: [] },
)
