import type { Action, Reducer } from 'app/core/store'
import { createNavigationActions, type NavigationAction } from './actions'
import type { Router } from './routers'

/** Creates the reducer for one navigator. It only handles actions that name this navigator. */
export function navigatorReducer<S>(
  navName: string,
  router: Router<S>,
  firstRoute: string,
): Reducer<S> {
  const { navigate } = createNavigationActions(navName)
  const initialState = router(navigate({ routeName: firstRoute }))!
  return (state = initialState, action) =>
    isNavigationAction(action) && action.nav === navName ? (router(action, state) ?? state) : state
}

const isNavigationAction = (action: Action): action is NavigationAction => 'nav' in action
