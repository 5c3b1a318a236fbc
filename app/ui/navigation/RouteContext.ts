import { type PressAction, usePressGuard } from 'app/ui/hooks/usePressGuard'
import { createContext, type RefObject, use, useLayoutEffect } from 'react'

export interface RouteValue {
  /** Another screen lies over it, so that nobody sees what it draws. */
  readonly isCovered: boolean
  /** What going back does on this screen, if anything. */
  readonly goBack: RefObject<(() => unknown) | undefined>
}

/** The route that a screen belongs to. */
export const RouteContext = createContext<RouteValue | null>(null)

/** The phone's back key and the browser's back button do what this button of the header does. */
export function useBackAction(onPress: PressAction | undefined) {
  const route = use(RouteContext)
  const press = usePressGuard(onPress)
  useLayoutEffect(() => {
    if (!route) return
    route.goBack.current = press
    return () => {
      if (route.goBack.current === press) route.goBack.current = undefined
    }
  }, [route, press])
}
