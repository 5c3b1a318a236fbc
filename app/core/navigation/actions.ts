/*
 * Builds the action creators of one navigator and leaves a breadcrumb for crash reports whenever
 * one of them is called. Each creator stamps its navigator's name on the action as `nav`, and
 * `navigatorReducer` ignores actions whose `nav` isn't its own. The routers then pick a case by
 * `type` and find the route by `key`.
 */
import { type ActionWith, actionType } from 'app/core/store'
import { crashReporter } from 'app/platform/crashReporter'

export type Params = Readonly<Record<string, unknown>>

export type NavigationAction = ActionWith<NavigationPayload>

interface NavigationPayload {
  /** Name of the navigator that should handle the action. */
  nav: string
  key?: string
  routeName?: string
  params?: Params
  index?: number
  actions?: readonly NavigationAction[]
}

export const navigationTypes = {
  back: actionType<NavigationPayload>('Navigation/BACK'),
  init: actionType<NavigationPayload>('Navigation/INIT'),
  navigate: actionType<NavigationPayload>('Navigation/NAVIGATE'),
  setParams: actionType<NavigationPayload>('Navigation/SET_PARAMS'),
  reset: actionType<NavigationPayload>('Navigation/RESET'),
}

type Kind = keyof typeof navigationTypes
type Payload = Partial<NavigationPayload>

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
  const type = navigationTypes[kind]
  const create = (payload: Payload = {}): NavigationAction => {
    crashReporter.addBreadcrumb({
      message: `nav=${navName} action=${kind}`,
      category: 'ui.nav',
      data: describe(payload),
    })
    // `stackRouter` finds routes by key, so navigating to 'Home' gets the key 'Home'. For
    // `setParams` the caller must pass the key, or no route matches.
    const key = kind === 'navigate' ? payload.routeName : undefined
    // The payload is spread last, so a `key` or `nav` in it replaces the one set here.
    return { type, key, nav: navName, ...payload }
  }
  return Object.assign(create, { actionType: type })
}

// Parameters can contain anything that a driver has typed, even a password, so only report their
// names.
function describe({ routeName, params }: Payload) {
  return { routeName, params: params && Object.keys(params) }
}
