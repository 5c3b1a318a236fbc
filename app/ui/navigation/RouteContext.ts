import { type PressAction, usePressGuard } from 'app/ui/hooks/usePressGuard'
import { createContext, use, useLayoutEffect } from 'react'

export interface RouteValue {
  readonly routeName: string
  /** What going back does on this screen, if anything. */
  goBack?: () => unknown
}

/** The route that a screen belongs to. */
export const RouteContext = createContext<RouteValue | null>(null)

/** The phone's back key and the browser's back button do what this button of the header does. */
export function useBackAction(onPress: PressAction | undefined) {
  const route = use(RouteContext)
  const press = usePressGuard(onPress)
  useLayoutEffect(() => {
    if (route) route.goBack = press
  }, [route, press])
}
