import { createNavigationActions } from 'app/core/navigation'
import type { DrawerItem } from './types'

export const NavigationActions = createNavigationActions('root')

/** Opens a stack at the screen where the driver left it, and closes the menu. */
export const goto = (routeName: DrawerItem) => NavigationActions.navigate({ routeName })
