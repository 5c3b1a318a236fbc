import { useState } from 'react'
import { type PressAction, usePressGuard } from './usePressGuard'

/**
 * Returns props for a touchable that shows no feedback until its previous press is done. The
 * touchable isn't disabled, because it would lose the keyboard focus.
 */
export function useBusyPress(onPress: PressAction | undefined, activeOpacity = 0.5) {
  const [isBusy, setBusy] = useState(false)
  const press = usePressGuard(onPress, setBusy)
  return { onPress: press, 'aria-busy': isBusy, activeOpacity: isBusy ? 1 : activeOpacity }
}
