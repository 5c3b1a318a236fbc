import { createReducer } from 'app/core/store'
import type { User } from 'app/models/ModelRegistry'

export interface CoDriverInformationState {
  /** The chosen co-driver. */
  coDriver: object | null
  isRequestingDriverSearch: boolean
  foundDrivers: readonly User[]
}

export const coDriverInformationWizardReducer = createReducer<CoDriverInformationState>([], {
  coDriver: null,
  isRequestingDriverSearch: false,
  foundDrivers: [],
})
