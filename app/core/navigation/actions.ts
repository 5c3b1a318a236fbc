import type { Action } from 'app/core/store'
import { crashReporter } from 'app/platform/crashReporter'

export type Params = Readonly<Record<string, unknown>>

export interface NavigationAction extends Action {
  /** The navigator it is meant for. */
  nav: string
  key?: string
  routeName?: string
  params?: Params
  index?: number
  actions?: readonly NavigationAction[]
}

export const navigationTypes = {
  back: 'Navigation/BACK',
  init: 'Navigation/INIT',
  navigate: 'Navigation/NAVIGATE',
  setParams: 'Navigation/SET_PARAMS',
  reset: 'Navigation/RESET',
}

type Kind = keyof typeof navigationTypes
type Payload = Partial<Omit<NavigationAction, 'type'>>

export type NavigationActions = ReturnType<typeof createNavigationActions>

export function createNavigationActions(navName: string) {
  return {
    navName,
    back: createNavigationAction(navName, 'back'),
    init: createNavigationAction(navName, 'init'),
    navigate: createNavigationAction(navName, 'navigate'),
    setParams: createNavigationAction(navName, 'setParams'),
    reset: createNavigationAction(navName, 'reset'),
  }
}

function createNavigationAction(navName: string, kind: Kind) {
  const actionType = navigationTypes[kind]
  const create = (payload: Payload = {}): NavigationAction => {
    crashReporter.addBreadcrumb({
      message: `nav=${navName} action=${kind}`,
      category: 'ui.nav',
      data: describe(payload),
    })
    const key = kind === 'navigate' ? payload.routeName : undefined
    return { type: actionType, key, nav: navName, ...payload }
  }
  return Object.assign(create, { actionType })
}

// Parameters can hold anything a driver typed, a password among them: only their names leave.
function describe({ routeName, params }: Payload) {
  return { routeName, params: params && Object.keys(params) }
}
