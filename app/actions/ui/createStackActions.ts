/*
 * Builds the navigation actions of one stack, with route names and parameters checked against
 * `StackRoutes`. Pushing, popping and resetting give plain actions, while `popTo` and `pushOrPop`
 * are asynchronous and rely on helpers that work with the stack's actions.
 */
import { createNavigationActions, type NavigationAction, type Params } from 'app/core/navigation'
import type { AsyncAction } from 'app/types'
import { popToHelper, pushOrPopHelper } from './popTo'
import { firstRoutes, type StackName, type StackRoutes } from './types'

/** The `params` argument, which can be left out if no parameter is required. */
type ParamsArgument<P> = [P] extends [undefined]
  ? []
  : [WithRequired<P>] extends [never]
    ? [params?: P]
    : [params: P]
/**
 * Gives never if an empty object would do. `{ a?: string }` therefore makes the argument optional,
 * while `{ a: string }` makes it required.
 */
type WithRequired<P> = P extends undefined ? never : Record<never, never> extends P ? never : P

/** The actions for a stack with these routes. */
export interface StackActions<Routes> {
  /**
   * Returns to the route if the stack already contains it, and closes those above.
   */
  push: <Name extends keyof Routes>(
    routeName: Name,
    ...params: ParamsArgument<Routes[Name]>
  ) => NavigationAction
  /**
   * Does nothing on the first route.
   */
  pop: () => NavigationAction
  /**
   * Rejects if the route isn't in the stack, and leaves the stack unchanged.
   */
  popTo: <Name extends keyof Routes>(routeName: Name, params?: Partial<Routes[Name]>) => AsyncAction
  /**
   * Needs the full parameters, because the route may have to be added.
   */
  pushOrPop: <Name extends keyof Routes>(
    routeName: Name,
    ...params: ParamsArgument<Routes[Name]>
  ) => AsyncAction
}

export function createStackActions<Name extends StackName>(navName: Name) {
  const NavigationActions = createNavigationActions(navName)
  // The `reset` returned below calls this one, not itself.
  const { navigate, back, reset } = NavigationActions
  // Accepts any string here. The cast to `StackActions` is what restricts callers to the stack's
  // routes.
  const actions = {
    push: (routeName: string, params?: Params) => navigate({ routeName, params }),
    pop: () => back(),
    popTo: (routeName: string, params?: Params) =>
      popToHelper(NavigationActions, routeName, params),
    pushOrPop: (routeName: string, params?: Params) =>
      pushOrPopHelper(NavigationActions, routeName, params),
  }
  return {
    NavigationActions,
    ...(actions as StackActions<StackRoutes[Name]>),
    /** Closes all routes but the first. */
    reset: (params?: FirstParams<Name>) =>
      reset({
        index: 0,
        actions: [navigate({ routeName: firstRoutes[navName], params: params as Params })],
      }),
  }
}

/**
 * The intersection is needed because TypeScript can't tell, for a generic `Name`, that the first
 * route is a key of the stack's routes.
 */
type FirstParams<Name extends StackName> = StackRoutes[Name][(typeof firstRoutes)[Name] &
  keyof StackRoutes[Name]]
