import { useState } from 'react'
import { type PressAction, usePressGuard } from './usePressGuard'

/**
 * What a touchable needs to show no feedback while its last press is at work. It isn't disabled
 * meanwhile: that would take the keyboard's focus away.
 */
export function useBusyPress(onPress: PressAction | undefined, activeOpacity = 0.5) {
  const [isBusy, setBusy] = useState(false)
  const press = usePressGuard(onPress, setBusy)
  return { onPress: press, 'aria-busy': isBusy, activeOpacity: isBusy ? 1 : activeOpacity }
}
