/*
 * Defines the actions that bring the state of the carrier selection into the store: two busy
 * flags, lists of carriers, and the driver's own request.
 */
import { actionType } from 'app/core/store'
import type { Carrier } from 'app/models/ModelRegistry'

export const SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG = actionType<{ busy: boolean }>(
  'SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG',
)
export const SET_CARRIER_SEARCH_BUSY_FLAG = actionType<{ busy: boolean }>(
  'SET_CARRIER_SEARCH_BUSY_FLAG',
)
export const SET_APPROVED_CARRIERS = actionType<{ carrierList: readonly Carrier[] }>(
  'SET_APPROVED_CARRIERS',
)
export const SET_FOUND_CARRIERS = actionType<{ carrierList: readonly Carrier[] }>(
  'SET_FOUND_CARRIERS',
)
/**
 * Holds the remote IDs of carriers, not `Carrier` objects. The list is empty if no request is
 * pending.
 */
export const SET_PENDING_REQUESTS = actionType<{ requestList: readonly string[] }>(
  'SET_PENDING_REQUESTS',
)
export const SET_REQUEST_STATUS = actionType<{ status: string }>('SET_REQUEST_STATUS')
