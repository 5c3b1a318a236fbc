import { type NavigationAction, navigationTypes, type Params } from './actions'

export interface Route {
  key: string
  routeName: string
  params?: Params
}

export interface StackState {
  /** The position of the visible route, which is the last one. */
  index: number
  routes: readonly Route[]
}

export interface DrawerState {
  /** 0 while the menu is closed, 1 while it is open. */
  index: number
  routes: readonly [items: Route & StackState, menu: Route]
}

/** Returns the next state, or undefined if the action changes nothing. */
export type Router<S> = (action: NavigationAction, state?: S) => S | undefined

/**
 * Handles the routes of a stack. A route's key is its name, so a route is in the stack at most
 * once.
 */
export const stackRouter: Router<StackState> = (action, state = { index: -1, routes: [] }) => {
  const { routes } = state
  switch (action.type) {
    case navigationTypes.navigate: {
      const position = routes.findIndex(route => route.key === action.key)
      if (position < 0) return toStack([...routes, toRoute(action)])
      if (position === state.index && !action.params) return undefined
      return toStack([...routes.slice(0, position), withParams(routes[position], action.params)])
    }
    case navigationTypes.back:
      return routes.length > 1 ? toStack(routes.slice(0, -1)) : undefined
    case navigationTypes.reset:
      return toStack(action.actions!.map(toRoute))
    case navigationTypes.setParams:
      return toStack(
        routes.map(route => (route.key === action.key ? withParams(route, action.params) : route)),
      )
  }
}

/**
 * Creates the router for the drawer, which shows one of the items. "DrawerOpen" and "DrawerClose"
 * open and close the menu on top of it.
 */
export function createDrawerRouter(itemNames: readonly string[]): Router<DrawerState> {
  const initialItems = {
    ...toRoute({ routeName: 'DrawerClose' }),
    index: 0,
    routes: itemNames.map(routeName => toRoute({ routeName })),
  }
  const menu = toRoute({ routeName: 'DrawerOpen' })

  return (action, state = { index: 0, routes: [initialItems, menu] }) => {
    if (action.type !== navigationTypes.navigate) return undefined
    const [items] = state.routes
    const isOpen = action.routeName === 'DrawerOpen'
    const isClosed = action.routeName === 'DrawerClose'
    const index = isOpen || isClosed ? items.index : itemNames.indexOf(action.routeName!)
    if (index < 0) return undefined
    return {
      index: isOpen ? 1 : 0,
      routes: [index === items.index ? items : { ...items, index }, menu],
    }
  }
}

const toStack = (routes: readonly Route[]): StackState => ({ index: routes.length - 1, routes })

function toRoute({ routeName, key, params }: Partial<NavigationAction>): Route {
  return { key: key ?? routeName!, routeName: routeName!, params }
}

function withParams(route: Route, params?: Params): Route {
  return params ? { ...route, params: { ...route.params, ...params } } : route
}
