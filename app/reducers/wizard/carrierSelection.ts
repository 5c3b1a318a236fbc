import { createReducer } from 'app/core/store'
import type { Carrier } from 'app/models/ModelRegistry'

export interface CarrierSelectionState {
  isRefreshingApprovedCarriers: boolean
  isRequestingCarrierSearch: boolean
  /** The carriers that invited the driver. */
  approvedCarriers: readonly Carrier[]
  foundCarriers: readonly Carrier[]
  /** The back-end id of the carrier the driver asked to join. */
  pendingRequests: readonly string[]
  /** "" when the driver asked for nothing. */
  joinCarrierRequestStatus: string
}

export const carrierSelectionWizardReducer = createReducer<CarrierSelectionState>(
  {},
  {
    isRefreshingApprovedCarriers: false,
    isRequestingCarrierSearch: false,
    approvedCarriers: [],
    foundCarriers: [],
    pendingRequests: [],
    joinCarrierRequestStatus: '',
  },
)
