import type { Action, Reducer } from 'app/core/store'
import type { NavigationAction, NavigationActions } from './actions'
import type { Router } from './routers'

/** The state of one navigator. It follows only the actions that name it. */
export function navigatorReducer<S>(
  { navName, navigate }: NavigationActions,
  router: Router<S>,
  firstRoute: string,
): Reducer<S> {
  const initialState = router(navigate({ routeName: firstRoute }))!
  return (state = initialState, action) =>
    isNavigationAction(action) && action.nav === navName ? (router(action, state) ?? state) : state
}

const isNavigationAction = (action: Action): action is NavigationAction => 'nav' in action
