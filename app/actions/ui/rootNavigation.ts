import { createNavigationActions } from 'app/core/navigation'

/** What the drawer can show. It starts with the first. */
export const itemNames = [
  'Onboarding',
  'Dashboard',
  'Documents',
  'LogHistory',
  'Messaging',
  'VehicleInspection',
  'DOTInspection',
  'DriverProfile',
] as const
export type DrawerItem = (typeof itemNames)[number]

export const NavigationActions = createNavigationActions('root')

/** Shows a stack as it was left, and closes the menu. */
export const goto = (routeName: DrawerItem) => NavigationActions.navigate({ routeName })
