import type { NavigationAction } from 'app/core/navigation'
import type { AsyncAction } from 'app/types'
import * as dotInspection from './DOTInspectionNavigation'
import * as dashboard from './dashboardNavigation'
import * as documents from './documentsNavigation'
import * as driverProfile from './driverProfileNavigation'
import * as logHistory from './logHistoryNavigation'
import * as messaging from './messagingNavigation'
import * as onboarding from './onboardingNavigation'
import { goto, NavigationActions } from './rootNavigation'
import * as vehicleInspection from './vehicleInspectionNavigation'

export { goto, NavigationActions }

export const showMainMenu = (): NavigationAction =>
  NavigationActions.navigate({ routeName: 'DrawerOpen' })

export const hideMainMenu = (): NavigationAction =>
  NavigationActions.navigate({ routeName: 'DrawerClose' })

export const gotoDashboard =
  (): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(dashboard.reset())
    dispatch(goto('Dashboard'))
  }

/** Every log-out leads here, so no stack may keep a screen of the last driver. */
export const gotoOnboarding =
  (): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(onboarding.reset())
    dispatch(goto('Onboarding'))
    const otherStacks = [
      dashboard,
      documents,
      logHistory,
      messaging,
      vehicleInspection,
      dotInspection,
      driverProfile,
    ]
    for (const { reset } of otherStacks) dispatch(reset())
  }

/** Opens the list of chats; it offers the menu or, when not opened from there, the way back. */
export const gotoMessaging =
  ({ fromMenu = true } = {}): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(goto('Messaging'))
    dispatch(messaging.reset({ fromMenu }))
  }

/** Opens what a start begins with. */
export const initialize =
  (): AsyncAction =>
  async ({ dispatch, getState }) =>
    dispatch(getState().user ? gotoDashboard() : gotoOnboarding())
