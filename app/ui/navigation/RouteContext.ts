import { type PressAction, usePressGuard } from 'app/ui/hooks/usePressGuard'
import { createContext, type RefObject, use, useLayoutEffect } from 'react'

export interface RouteValue {
  /** True if another screen covers this one, so that it isn't visible. */
  readonly isCovered: boolean
  /** What going back does on this screen. Undefined if it does nothing. */
  readonly goBack: RefObject<(() => unknown) | undefined>
}

/** The route of the surrounding screen. */
export const RouteContext = createContext<RouteValue | null>(null)

/** Makes the phone's back key and the browser's back button do the same as this header button. */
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
