/*
 * Handles the driver's way to a carrier: searching, sending or canceling a join request, accepting
 * an invitation, and refreshing where these stand. The actions read the access token from the
 * state, call the backend and dispatch the outcome to the store. When the driver gets a carrier,
 * it is attached to the user first, and then the earlier logs are downloaded. Most actions that
 * the driver waits for cover the screen through `withBusyFlag`, while the search and the refresh
 * of invitations have busy flags of their own.
 */
import { withBusyFlag } from 'app/actions/busy'
import { attachCarrierToUser } from 'app/actions/profile'
import { syncForLogin } from 'app/actions/sync'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { Carrier } from 'app/models/ModelRegistry'
import { RequestStatus } from 'app/models/profile/RequestStatus'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import {
  SET_APPROVED_CARRIERS,
  SET_CARRIER_SEARCH_BUSY_FLAG,
  SET_FOUND_CARRIERS,
  SET_PENDING_REQUESTS,
  SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG,
  SET_REQUEST_STATUS,
} from './types'

export * from './types'

const logger = getLogger('app.actions.carrierSelection')

/**
 * Fetches the carriers that have invited the driver, and the status of the driver's own request.
 */
export const refreshApprovedCarriers =
  (): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG, busy: true })
    // The flag is cleared after a failure, too, but the error isn't caught here, so the caller has
    // to handle it.
    try {
      await dispatch(fetchInvitations())
    } finally {
      dispatch({ type: SET_REFRESH_APPROVED_CARRIERS_BUSY_FLAG, busy: false })
    }
  }

/** Fetches the status of the driver's request to join the carrier. */
export const refreshCarrierRequestStatus = (carrier: Carrier) =>
  withBusyFlag('REFRESHING REQUEST STATUS', async ({ backend, dispatch, getState }) => {
    logger.debug(`refreshing the request to join carrier=${carrier.remoteId}`)
    const answer = await backend.getInvitationStatus(getAccessToken(getState()))
    // Unlike `fetchInvitations`, this keeps whatever status the backend reports for the request,
    // not just a pending one.
    let status = answer.join_request?.status ?? ''
    if (answer.carrier_id) {
      // A carrier in the answer means that the driver has been accepted, whatever the request
      // itself says.
      status = RequestStatus.Accepted
      await dispatch(attachRemoteCarrier(answer.carrier_id))
    }
    dispatch(setRequestStatus(status))
  })

export const searchForCarriers =
  (term: string): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    dispatch({ type: SET_CARRIER_SEARCH_BUSY_FLAG, busy: true })
    try {
      // If the search fails, the carriers found earlier stay in the store, because the result is
      // only dispatched after the answer.
      const found = await backend.carrierSearch(getAccessToken(getState()), term)
      dispatch({
        type: SET_FOUND_CARRIERS,
        carrierList: found.map(summary => Carrier.fromBackend(summary)),
      })
    } finally {
      dispatch({ type: SET_CARRIER_SEARCH_BUSY_FLAG, busy: false })
    }
  }

/**
 * Asks the carrier to accept the driver. If this fails, the status is uncertain until it is
 * refreshed.
 */
export const sendCarrierRequest = (carrier: Carrier) =>
  withBusyFlag('SENDING REQUEST TO JOIN CARRIER', async ({ backend, dispatch, getState }) => {
    // Set before the backend is asked, so the request already shows as pending while it is being
    // sent.
    dispatch(setRequestStatus(RequestStatus.Pending))
    await backend.requestJoinCarrier(getAccessToken(getState()), carrier.remoteId!)
  })

export const cancelCarrierRequest = (carrier: Carrier) =>
  withBusyFlag('CANCELING REQUEST TO JOIN CARRIER', async ({ backend, dispatch, getState }) => {
    // The status is only cleared once the backend has confirmed. After a failure, the request
    // still shows as it was.
    await backend.cancelRequestJoinCarrier(getAccessToken(getState()), carrier.remoteId!)
    dispatch(setRequestStatus(''))
  })

export const acceptCarrierInvitation = (carrier: Carrier) =>
  withBusyFlag(
    'SENDING ACCEPTANCE TO CARRIER INVITATION',
    async ({ backend, dispatch, getState }) => {
      // The answer must reach the backend before the carrier is fetched and attached. If it fails,
      // the user and the logs stay untouched.
      await backend.respondToInvitation(getAccessToken(getState()), carrier.remoteId!, true)
      await dispatch(attachRemoteCarrier(carrier.remoteId!))
    },
  )

/** Returns null and logs `failure` if the backend can't provide the carrier. */
export const findCarrier =
  (id: string, failure: string): AsyncAction<Carrier | null> =>
  async ({ backend, getState }) => {
    try {
      const summary = await backend.getPublicCarrierSummary(getAccessToken(getState()), id)
      return Carrier.fromBackend(summary)
    } catch (error) {
      // Otherwise the driver would read that there is no invitation or request.
      if (BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
      logger.debug(`${failure}: ${toError(error).message}`)
      return null
    }
  }

/**
 * Downloads the driver's logs from earlier carriers. The login skips them if the driver has no
 * carrier.
 */
export const downloadEarlierLogs =
  (): AsyncAction =>
  async ({ dispatch }) => {
    const { DOWNLOAD_DAILY_LOGS, DOWNLOAD_DRIVER_PROFILE } = SyncResources
    // Sync the profile separately and without `overwrite`, to keep entries that the backend hasn't
    // accepted yet.
    await dispatch(syncForLogin({ resources: [DOWNLOAD_DRIVER_PROFILE] }))
    // Starts only after the profile sync has finished, and not at all if that failed.
    await dispatch(syncForLogin({ resources: [DOWNLOAD_DAILY_LOGS], overwrite: true }))
  }

const setRequestStatus = (status: string) => ({ type: SET_REQUEST_STATUS, status })

const fetchInvitations =
  (): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const answer = await backend.getInvitationStatus(getAccessToken(getState()))
    const { invitations = [], join_request: request, carrier_id: carrierId } = answer

    const carrierList: Carrier[] = []
    for (const { carrier_id, status } of invitations) {
      if (status !== RequestStatus.Pending) continue
      // Yields null for a carrier that can't be provided, which is then left out. A lost
      // connection throws instead and ends the refresh before anything is dispatched, so the store
      // keeps its former list rather than a shortened one.
      const carrier = await dispatch(findCarrier(carrier_id, 'Search carrier by id failed'))
      if (carrier) carrierList.push(carrier)
    }
    dispatch({ type: SET_APPROVED_CARRIERS, carrierList })

    let status: string = request?.status === RequestStatus.Pending ? RequestStatus.Pending : ''
    if (carrierId) {
      // Replaces a pending status, so the list of pending requests below is empty once the driver
      // has a carrier.
      status = RequestStatus.Accepted
      // Awaited before the status is dispatched: if attaching the carrier or downloading the logs
      // fails, the store doesn't report the acceptance yet.
      await dispatch(attachRemoteCarrier(carrierId))
    }
    const requestList = request && status === RequestStatus.Pending ? [request.carrier_id] : []
    dispatch(setRequestStatus(status))
    dispatch({ type: SET_PENDING_REQUESTS, requestList })
  }

const attachRemoteCarrier =
  (carrierId: string): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const carrier = await backend.getCarrierForUser(getAccessToken(getState()), carrierId)
    // Without a carrier in the answer, neither the user nor the logs change.
    if (!carrier) return
    await dispatch(attachCarrierToUser(Carrier.fromBackend(carrier)))
    // Has to follow the attachment, because the login sync leaves out the logs of a driver without
    // a carrier.
    await dispatch(downloadEarlierLogs())
  }
