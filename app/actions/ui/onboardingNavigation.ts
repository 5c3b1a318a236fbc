/*
 * Takes the driver through the `onboarding` stack, from login to the dashboard. A driver who is
 * already onboarded on this phone goes straight through `finishOnboarding`, and others continue on
 * a screen that depends on the state. Each choice reads the state only after the awaited work
 * before it, so the order of the awaits matters.
 */
import { withBusyFlag } from 'app/actions/busy'
import {
  downloadEarlierLogs,
  findCarrier,
  refreshApprovedCarriers,
} from 'app/actions/carrierSelection'
import { setDriverModalNotificationFlag } from 'app/actions/notifications'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { syncForLogin } from 'app/actions/sync'
import { getLogger } from 'app/core/logging'
import { ModalTypes } from 'app/models/notifications'
import { SyncResources, SyncResourcesToUpload } from 'app/models/syncResources'
import type { AsyncAction } from 'app/types'
import { createStackActions } from './createStackActions'
import { gotoDashboard } from './dashboardNavigation'

const logger = getLogger('app.actions.ui.onboardingNavigation')

export const { NavigationActions, push, pop, popTo, pushOrPop, reset } =
  createStackActions('onboarding')

/** Opens the next screen after a login or a new account. */
export const userDidLogin =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { carrier, user } = getState()
    if (user?.isOnboardedLocally) await dispatch(finishOnboarding())
    else dispatch(push(carrier ? 'PermissionPriming' : 'AddDriverInformation'))
  }

/** Opens the screen that matches how far the driver has come in joining a carrier. */
export const gotoCarrierSelection = () =>
  withBusyFlag('RETRIEVING CARRIER INFORMATION', async ({ dispatch, getState }) => {
    const uploads = Object.values(SyncResourcesToUpload)
    const resources = [...uploads, SyncResources.DOWNLOAD_DRIVER_PROFILE]
    await dispatch(syncForLogin({ resources }))
    // Must follow the sync, which includes the driver's profile, so that the check doesn't use an
    // outdated `carrierId`.
    if (getState().user?.carrierId) {
      await dispatch(downloadEarlierLogs())
      dispatch(push('CarrierSummary'))
      return
    }
    await dispatch(refreshApprovedCarriers())
    const { approvedCarriers = [], pendingRequests = [] } = getState().wizard.carrierSelection ?? {}
    const invitedBy = approvedCarriers.map(carrier => carrier.remoteId)
    logger.debug(`approvedCarriers=${invitedBy}, pendingRequests=${pendingRequests}`)
    // Only the first pending request counts. With an empty list, `requestedId` is undefined and no
    // carrier is looked up.
    const [requestedId] = pendingRequests
    const carrierInfo =
      requestedId &&
      (await dispatch(findCarrier(requestedId, 'Invalid carrier id used by the driver request')))
    // A request whose carrier is found wins even if `approvedCarriers` has entries. Otherwise, one
    // approved carrier leads to `AuthorizedEmail`, and none to `UnauthorizedEmail`.
    if (carrierInfo) dispatch(push('CarrierRequestSent', { carrierInfo }))
    else dispatch(push(approvedCarriers.length > 0 ? 'AuthorizedEmail' : 'UnauthorizedEmail'))
  })

export const finishOnboarding = () =>
  withBusyFlag('PREPARING DASHBOARD', async ({ dispatch }) => {
    // If this rejects, the modal flag isn't set and the dashboard doesn't open.
    await dispatch(markUserAsLoggedIn())
    dispatch(setDriverModalNotificationFlag(ModalTypes.IssueListOnLogin, true))
    await dispatch(gotoDashboard())
  })
