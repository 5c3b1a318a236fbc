import { createNavigationActions } from 'app/core/navigation'
import type { DrawerItem } from './types'

export const NavigationActions = createNavigationActions('root')

/** Shows a stack as it was left, and closes the menu. */
export const goto = (routeName: DrawerItem) => NavigationActions.navigate({ routeName })
