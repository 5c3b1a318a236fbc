/*
 * Defines the action types and plain action creators for the developer tools, plus a navigation
 * stack named "debug" with a fixed list of routes, whose `pop` is exported as `back`.
 */
import { createStackActions } from 'app/core/navigation'

export const TOGGLE_DEBUG_DISPLAY = 'debug/TOGGLE_DEBUG_DISPLAY'
export const SET_LAST_SENTRY_EVENT = 'debug/SET_LAST_SENTRY_EVENT'

export const {
  NavigationActions,
  routeNames,
  push,
  pop: back,
} = createStackActions('debug', [
  'Dashboard',
  'DummyData',
  'BLETest',
  'MockBackend',
  'TestExceptions',
  'MapTest',
  'WorkflowNav',
  'Document',
])

/** Shows or hides the developer tools. */
export const toggleDisplay = () => ({ type: TOGGLE_DEBUG_DISPLAY })

export const setLastSentryEvent = (event: object) => ({ type: SET_LAST_SENTRY_EVENT, event })
