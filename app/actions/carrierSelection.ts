/*
 * Loads the driver's pending invitations and own join request into the store. The exported action
 * wraps the fetch in a busy flag. The fetch asks the backend for the invitation status, looks up
 * the inviting carriers, and attaches a carrier to the user if the answer names one.
 */
import { attachCarrierToUser } from 'app/actions/profile'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { Carrier } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'
import type { CarrierSummaryNode } from 'app/services/backend/types'
import type { AsyncAction } from 'app/types'
import {
  SET_APPROVED_CARRIERS,
  SET_PENDING_REQUESTS,
  SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG,
  SET_REQUEST_STATUS,
} from './carrierSelectionActionTypes'

export * from './carrierSelectionActionTypes'

const logger = getLogger('app.actions.carrierSelection')

/** Asks which carriers invited the driver, and what became of the driver's own request. */
export const refreshApprovedCarriers =
  (): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG, busy: true })
    // `finally` clears the flag after a failure, too, and the error still reaches the caller.
    try {
      await dispatch(fetchInvitations())
    } finally {
      dispatch({ type: SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG, busy: false })
    }
  }

const fetchInvitations =
  (): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const accessToken = getAccessToken(getState())
    const answer = await backend.getInvitationStatus(accessToken)
    const { invitations = [], join_request: request, carrier_id: carrierId } = answer

    const summaries: CarrierSummaryNode[] = []
    for (const { carrier_id, status } of invitations) {
      if (status !== 'PENDING') continue
      // A failed lookup only drops this carrier. The loop goes on with the next invitation.
      try {
        summaries.push(await backend.getPublicCarrierSummary(accessToken, carrier_id))
      } catch (error) {
        logger.debug(`Search carrier by id failed: ${toError(error).message}`)
      }
    }
    dispatch({ type: SET_APPROVED_CARRIERS, carrierList: summaries.map(Carrier.fromBackend) })

    // A carrier in the answer outranks the request: even if that is still PENDING, the status
    // becomes ACCEPTED and the request list stays empty.
    let status = request?.status === 'PENDING' ? 'PENDING' : ''
    if (carrierId) {
      status = 'ACCEPTED'
      // If this throws, the status and the request list in the store stay as they were.
      await dispatch(attachRemoteCarrier(carrierId))
    }
    const requestList = status === 'PENDING' ? [request?.carrier_id] : []
    dispatch({ type: SET_REQUEST_STATUS, status })
    dispatch({ type: SET_PENDING_REQUESTS, requestList })
  }

const attachRemoteCarrier =
  (carrierId: string): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const carrier = await backend.getCarrierForUser(getAccessToken(getState()), carrierId)
    if (carrier) await dispatch(attachCarrierToUser(Carrier.fromBackend(carrier)))
  }
