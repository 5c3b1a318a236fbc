/*
 * Builds the navigation state with one stack per area, each starting at its entry in
 * `firstRoutes`, and a root drawer that chooses among them. An action reaches every reducer here,
 * so each navigator decides for itself whether to respond. The debug stack also carries a display
 * flag, which a wrapper adds around the plain stack reducer.
 */
import { TOGGLE_DEBUG_DISPLAY } from 'app/actions/debug/types'
import { type DrawerItem, firstRoutes, itemNames, type StackName } from 'app/actions/ui/types'
import {
  createDrawerRouter,
  navigatorReducer,
  type StackState,
  stackRouter,
} from 'app/core/navigation'
import type { Reducer } from 'app/core/store'
import { combineReducers } from 'redux'

interface DebugStackState extends StackState {
  showDebugDisplay?: boolean
}

const stackReducer = (navName: StackName) =>
  navigatorReducer(navName, stackRouter, firstRoutes[navName])

const debugStackReducer = stackReducer('debug')

const debugNavigatorReducer: Reducer<DebugStackState> = (state, action) => {
  const next: DebugStackState = debugStackReducer(state, action)
  // Read from the old state, so the flag survives even if the stack reducer builds a state without
  // it.
  const showDebugDisplay = Boolean(state?.showDebugDisplay)
  if (action.type === TOGGLE_DEBUG_DISPLAY) {
    return { ...next, showDebugDisplay: !showDebugDisplay }
  }
  // Keeping the same reference lets `combineReducers` see that nothing changed.
  return next === state ? state : { ...next, showDebugDisplay }
}

export const navReducer = combineReducers({
  dashboard: stackReducer('dashboard'),
  debug: debugNavigatorReducer,
  documents: stackReducer('documents'),
  driverProfile: stackReducer('driverProfile'),
  DOTInspection: stackReducer('DOTInspection'),
  logHistory: stackReducer('logHistory'),
  messaging: stackReducer('messaging'),
  onboarding: stackReducer('onboarding'),
  vehicleInspection: stackReducer('vehicleInspection'),
  root: navigatorReducer('root', createDrawerRouter(itemNames), itemNames[0]),
})

export type NavState = ReturnType<typeof navReducer>

/** Returns the drawer item whose stack is shown. */
export function getActiveItem({ root }: NavState): DrawerItem {
  // The first root route is itself a navigator, and its `index` points to the current item.
  const [items] = root.routes
  return items.routes[items.index].routeName as DrawerItem
}
