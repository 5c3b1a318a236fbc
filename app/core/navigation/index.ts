export {
  createNavigationActions,
  type NavigationAction,
  type NavigationActions,
  type Params,
} from './actions'
export { navigatorReducer } from './navigatorReducer'
export { popToHelper, pushOrPopHelper } from './popTo'
export {
  createDrawerRouter,
  createStackRouter,
  type DrawerState,
  type Route,
  type StackState,
} from './routers'
export { createStackActions } from './stackActions'
