/*
 * Stores what a driver sees while choosing a carrier: two lists of carriers, two busy flags and
 * the progress of a request to join. Each action overwrites one field with the value that it
 * carries and copies the rest. Nothing is derived here, so the code that dispatches the actions
 * has to keep the fields consistent.
 */
import {
  SET_APPROVED_CARRIERS,
  SET_CARRIER_SEARCH_BUSY_FLAG,
  SET_FOUND_CARRIERS,
  SET_PENDING_REQUESTS,
  SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG,
  SET_REQUEST_STATUS,
} from 'app/actions/carrierSelection/types'
import { createReducer, on } from 'app/core/store'
import type { Carrier } from 'app/models/ModelRegistry'

export interface CarrierSelectionState {
  /**
   * Changes only through its own action. Storing a new list of approved carriers doesn't clear it.
   */
  isRefreshingApprovedCarriers: boolean
  isRequestingCarrierSearch: boolean
  /** The carriers that have invited the driver. */
  approvedCarriers: readonly Carrier[]
  /**
   * Replaced as a whole, so the results of two searches are not merged.
   */
  foundCarriers: readonly Carrier[]
  /** The backend ID of the carrier that the driver has asked to join, if any. */
  pendingRequests: readonly string[]
  /** Empty if the driver hasn't asked to join a carrier. */
  joinCarrierRequestStatus: string
}

/**
 * The pending requests and their status come in separate actions, so between the two dispatches
 * one can be newer than the other.
 */
export const carrierSelectionWizardReducer = createReducer<CarrierSelectionState>(
  [
    on(SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG, (state, { busy }) => ({
      ...state,
      isRefreshingApprovedCarriers: busy,
    })),
    on(SET_CARRIER_SEARCH_BUSY_FLAG, (state, { busy }) => ({
      ...state,
      isRequestingCarrierSearch: busy,
    })),
    on(SET_APPROVED_CARRIERS, (state, { carrierList }) => ({
      ...state,
      approvedCarriers: carrierList,
    })),
    on(SET_FOUND_CARRIERS, (state, { carrierList }) => ({ ...state, foundCarriers: carrierList })),
    on(SET_PENDING_REQUESTS, (state, { requestList }) => ({
      ...state,
      pendingRequests: requestList,
    })),
    on(SET_REQUEST_STATUS, (state, { status }) => ({ ...state, joinCarrierRequestStatus: status })),
  ],
  {
    isRefreshingApprovedCarriers: false,
    isRequestingCarrierSearch: false,
    approvedCarriers: [],
    foundCarriers: [],
    pendingRequests: [],
    joinCarrierRequestStatus: '',
  },
)
