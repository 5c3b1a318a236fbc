import { withBusyFlag } from 'app/actions/busy'
import { setDriverModalNotificationFlag } from 'app/actions/notifications'
import { continueLogoutAfterFailure, markUserAsLoggedOut } from 'app/actions/profile'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { NavigationAction } from 'app/core/navigation'
import { ModalTypes } from 'app/models/notifications'
import type { AsyncAction } from 'app/types'
import { createStackActions } from './createStackActions'
import * as dashboard from './dashboardNavigation'
import * as messaging from './messagingNavigation'
import { goto, NavigationActions } from './rootNavigation'
import { firstRoutes, type StackName } from './types'

export { gotoDashboard } from './dashboardNavigation'
export { goto, NavigationActions }

const logger = getLogger('app.actions.ui.appNavigation')

export const showMainMenu = (): NavigationAction =>
  NavigationActions.navigate({ routeName: 'DrawerOpen' })

export const hideMainMenu = (): NavigationAction =>
  NavigationActions.navigate({ routeName: 'DrawerClose' })

/**
 * Opens the onboarding screens. Every logout ends here, so no stack may keep a screen of the
 * previous driver.
 */
export const gotoOnboarding =
  (): AsyncAction =>
  async ({ dispatch }) => {
    const { onboarding, ...others } = firstRoutes
    dispatch(createStackActions('onboarding').reset())
    dispatch(goto('Onboarding'))
    for (const name of Object.keys(others) as StackName[]) {
      dispatch(createStackActions(name).reset())
    }
  }

/**
 * Opens the list of chats, with a menu button if it was opened from the menu, or a back button
 * otherwise.
 */
export const gotoMessaging =
  ({ fromMenu = true } = {}): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(goto('Messaging'))
    dispatch(messaging.reset({ fromMenu }))
  }

/** Logs out a driver who was locked out by the backend. The welcome screen explains why. */
export const forceLogoutImmediately = (options?: { isElsewhere: boolean }) =>
  withBusyFlag('LOGGING OUT', async ({ dispatch }) => {
    await dispatch(markUserAsLoggedOut(options)).catch(error => {
      logger.warn(`logging out without the back-end after error=${describeError(error)}`)
      return dispatch(continueLogoutAfterFailure())
    })
    dispatch(setDriverModalNotificationFlag(ModalTypes.AutoLogout, true))
    await dispatch(gotoOnboarding())
  })

/** Opens the first screen after the app has started. */
export const initialize =
  (): AsyncAction =>
  async ({ dispatch, getState }) =>
    dispatch(getState().user ? dashboard.gotoDashboard() : gotoOnboarding())
