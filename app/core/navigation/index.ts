export {
  createNavigationActions,
  type NavigationAction,
  type Params,
} from './actions'
export { navigatorReducer } from './navigatorReducer'
export { popToHelper, pushOrPopHelper } from './popTo'
export {
  createDrawerRouter,
  type DrawerState,
  type Route,
  type StackState,
  stackRouter,
} from './routers'
