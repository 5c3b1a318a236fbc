export {
  createNavigationActions,
  type NavigationAction,
  type NavigationActions,
  type Params,
} from './actions'
export { navigatorReducer } from './navigatorReducer'
export {
  createDrawerRouter,
  type DrawerState,
  type Route,
  type StackState,
  stackRouter,
} from './routers'
