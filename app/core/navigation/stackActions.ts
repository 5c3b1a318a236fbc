/*
 * Binds one navigator's action creators to a fixed list of route names, so that the compiler
 * rejects other names.
 */
import { createNavigationActions, type Params } from './actions'
import { popToHelper, pushOrPopHelper } from './popTo'

/** What can be done with one stack. It starts at the first of its routes. */
export function createStackActions<const RouteName extends string>(
  navName: string,
  routeNames: readonly RouteName[],
) {
  const NavigationActions = createNavigationActions(navName)
  const { navigate, back, reset } = NavigationActions
  return {
    NavigationActions,
    routeNames,
    // In `stackRouter`, pushing a route that is already in the stack drops the routes above it
    // instead of adding a second one.
    push: (routeName: RouteName, params?: Params) => navigate({ routeName, params }),
    pop: () => back(),
    popTo: (routeName: RouteName, params?: Params) =>
      popToHelper(NavigationActions, routeName, params),
    pushOrPop: (routeName: RouteName, params?: Params) =>
      pushOrPopHelper(NavigationActions, routeName, params),
    // `stackRouter` turns the nested action into the only route left.
    reset: (params?: Params) =>
      reset({ index: 0, actions: [navigate({ routeName: routeNames[0], params })] }),
  }
}
