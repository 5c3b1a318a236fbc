/*
 * Looks up a route by name in the stack that `navName` selects, then navigates to it with the
 * given parameters. Both helpers share `findRoute` and differ only in how they treat a missing
 * route.
 */
import { getLogger } from 'app/core/logging'
import type { NavigationActions, Params, StackState } from 'app/core/navigation'
import type { ActionContext, AsyncAction } from 'app/types'

const popLogger = getLogger('app.actions.ui.popTo')
const pushLogger = getLogger('app.actions.ui.pushOrPop')

/** Returns to a route in the stack. Throws if it isn't there. */
export const popToHelper =
  (actions: NavigationActions, routeName: string, params?: Params): AsyncAction =>
  async ({ dispatch, getState }) => {
    const index = findRoute(getState, actions, routeName)
    if (index < 0) throw new Error(`could not find route=${routeName} in the stack`)
    popLogger.trace(`found route=${routeName} in the stack at index=${index}`)
    dispatch(actions.navigate({ routeName, params }))
  }

/** Returns to a route if it is in the stack. Otherwise, adds it. */
export const pushOrPopHelper =
  (actions: NavigationActions, routeName: string, params?: Params): AsyncAction =>
  async ({ dispatch, getState }) => {
    // Index 0 is the first route of the stack and counts as found, so a plain truth test would be
    // wrong here.
    if (findRoute(getState, actions, routeName) >= 0) {
      return dispatch(popToHelper(actions, routeName, params))
    }
    pushLogger.trace(`could not find route=${routeName}`)
    dispatch(actions.navigate({ routeName, params }))
  }

function findRoute(
  getState: ActionContext['getState'],
  { navName }: NavigationActions,
  routeName: string,
) {
  const stacks: Record<string, StackState> = getState().nav
  // Gives -1 if no route matches. If the name occurs twice, this is the lower index, but the
  // callers navigate by name, not by index.
  return stacks[navName].routes.findIndex(route => route.routeName === routeName)
}
