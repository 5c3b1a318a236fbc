import { hideMainMenu } from 'app/actions/ui/appNavigation'
import type { DrawerItem, StackName } from 'app/actions/ui/types'
import { backKey } from 'app/platform/backKey'
import { getActiveItem } from 'app/reducers/nav'
import type { State } from 'app/types'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useAfterFrame } from 'app/ui/hooks/useAfterFrame'
import { Drawer } from 'app/ui/navigation/Drawer'
import { useLastingWizards } from 'app/ui/navigation/useWizards'
import { DOTInspectionNavigator } from 'app/ui/screens/DOTInspection/Navigator'
import { DashboardNavigator } from 'app/ui/screens/dashboard/Navigator'
import { DocumentsNavigator } from 'app/ui/screens/documents/Navigator'
import { DriverProfileNavigator } from 'app/ui/screens/driverProfile/Navigator'
import { LogHistoryNavigator } from 'app/ui/screens/logHistory/Navigator'
import { MessagingNavigator } from 'app/ui/screens/messaging/Navigator'
import { OnboardingNavigator } from 'app/ui/screens/onboarding/Navigator'
import { VehicleInspectionNavigator } from 'app/ui/screens/vehicleInspection/Navigator'
import { scaleFactor } from 'app/ui/theme'
import { Activity, type ComponentType, memo, useCallback, useLayoutEffect, useState } from 'react'
import { MenuContainer } from './MenuContainer'

interface Stack {
  navName: StackName
  /** Called when the stack is shown, so that its module only loads then. */
  getNavigator: () => ComponentType
}

const stacks: Record<DrawerItem, Stack> = {
  Onboarding: { navName: 'onboarding', getNavigator: () => OnboardingNavigator },
  Dashboard: { navName: 'dashboard', getNavigator: () => DashboardNavigator },
  Documents: { navName: 'documents', getNavigator: () => DocumentsNavigator },
  LogHistory: { navName: 'logHistory', getNavigator: () => LogHistoryNavigator },
  Messaging: { navName: 'messaging', getNavigator: () => MessagingNavigator },
  VehicleInspection: {
    navName: 'vehicleInspection',
    getNavigator: () => VehicleInspectionNavigator,
  },
  DOTInspection: { navName: 'DOTInspection', getNavigator: () => DOTInspectionNavigator },
  DriverProfile: { navName: 'driverProfile', getNavigator: () => DriverProfileNavigator },
}

// Created once, so that a change of route doesn't render the menu again.
const menu = <MenuContainer />

/**
 * Shows the stack of the chosen menu item, and the side menu over it. The dashboard's stack can
 * stay mounted but hidden.
 */
export function RootNavigator() {
  const dispatch = useAppDispatch()
  const isOpen = useAppSelector(state => state.nav.root.index === 1)
  const item = useAppSelector(state => getActiveItem(state.nav))
  const isDashboardPlain = useAppSelector(state => state.nav.dashboard.routes.length === 1)
  const steps = useAppSelector(countStepsBack)
  const close = useCallback(() => dispatch(hideMainMenu()), [dispatch])

  useLayoutEffect(() => backKey.setSteps(steps), [steps])
  useLastingWizards()

  // Close the menu immediately, and render the chosen stack after that.
  const isMenuLeaving = useAfterFrame(isOpen) && !isOpen
  const [shownItem, showItem] = useState(item)
  if (shownItem !== item && !isMenuLeaving) showItem(item)

  const isDashboard = shownItem === 'Dashboard'
  const keepsDashboard = isDashboardPlain && shownItem !== 'Onboarding'
  return (
    <Drawer
      isOpen={isOpen}
      isReady={shownItem === item}
      width={300 * scaleFactor}
      menu={menu}
      onClose={close}
    >
      {/* Drivers return to the map all the time, and nothing else takes as long to render. */}
      {(isDashboard || keepsDashboard) && (
        <Activity mode={isDashboard ? 'visible' : 'hidden'}>
          <ItemStack item="Dashboard" />
        </Activity>
      )}
      {!isDashboard && <ItemStack item={shownItem} />}
    </Drawer>
  )
}

const ItemStack = memo(function ItemStack({ item }: { item: DrawerItem }) {
  const Navigator = stacks[item].getNavigator()
  return <Navigator />
})

/** Returns how many times the driver can go back. */
function countStepsBack({ nav, mapping }: State): number {
  const item = getActiveItem(nav)
  const { index, routes } = nav[stacks[item].navName]
  // Chats that were opened from the dashboard lead back to it.
  const leadsToDashboard = routes[0].params?.fromMenu === false
  // The itinerary leads back to the map that it replaces.
  const leadsToMap = item === 'Dashboard' && mapping.mapViewType === 'mapViewTypeItinerary'
  return nav.root.index + index + Number(leadsToDashboard || leadsToMap)
}
