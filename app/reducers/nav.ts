import * as debug from 'app/actions/debug'
import * as dotInspection from 'app/actions/ui/DOTInspectionNavigation'
import * as dashboard from 'app/actions/ui/dashboardNavigation'
import * as documents from 'app/actions/ui/documentsNavigation'
import * as driverProfile from 'app/actions/ui/driverProfileNavigation'
import * as logHistory from 'app/actions/ui/logHistoryNavigation'
import * as messaging from 'app/actions/ui/messagingNavigation'
import * as onboarding from 'app/actions/ui/onboardingNavigation'
import * as root from 'app/actions/ui/rootNavigation'
import * as vehicleInspection from 'app/actions/ui/vehicleInspectionNavigation'
import {
  createDrawerRouter,
  createStackRouter,
  type NavigationActions,
  navigatorReducer,
  type StackState,
} from 'app/core/navigation'
import type { Reducer } from 'app/core/store'
import { combineReducers } from 'redux'

interface Stack {
  NavigationActions: NavigationActions
  routeNames: readonly string[]
}

interface DebugStackState extends StackState {
  showDebugDisplay?: boolean
}

const stackReducer = ({ NavigationActions, routeNames }: Stack) =>
  navigatorReducer(NavigationActions, createStackRouter(routeNames), routeNames[0])

const debugStackReducer = stackReducer(debug)

const debugNavigatorReducer: Reducer<DebugStackState> = (state, action) => {
  const next: DebugStackState = debugStackReducer(state, action)
  const showDebugDisplay = Boolean(state?.showDebugDisplay)
  if (action.type === debug.TOGGLE_DEBUG_DISPLAY) {
    return { ...next, showDebugDisplay: !showDebugDisplay }
  }
  return next === state ? state : { ...next, showDebugDisplay }
}

export const navReducer = combineReducers({
  dashboard: stackReducer(dashboard),
  debug: debugNavigatorReducer,
  documents: stackReducer(documents),
  driverProfile: stackReducer(driverProfile),
  DOTInspection: stackReducer(dotInspection),
  logHistory: stackReducer(logHistory),
  messaging: stackReducer(messaging),
  onboarding: stackReducer(onboarding),
  vehicleInspection: stackReducer(vehicleInspection),
  root: navigatorReducer(
    root.NavigationActions,
    createDrawerRouter(root.itemNames),
    root.itemNames[0],
  ),
})

export type NavState = ReturnType<typeof navReducer>

/** The item of the drawer whose stack is shown. */
export function getActiveItem({ root }: NavState): root.DrawerItem {
  const [items] = root.routes
  return items.routes[items.index].routeName as root.DrawerItem
}
