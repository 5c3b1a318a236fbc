import { createStackActions } from 'app/core/navigation'

export const TOGGLE_DEBUG_DISPLAY = 'debug/TOGGLE_DEBUG_DISPLAY'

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
