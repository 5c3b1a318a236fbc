import { useState } from 'react'
import { type PressAction, usePressGuard } from './usePressGuard'

/** A guarded press for buttons that refuse the touch itself while the last press is at work. */
export function useBusyPress(onPress: PressAction | undefined, disabled: boolean) {
  const [isBusy, setBusy] = useState(false)
  const press = usePressGuard(onPress, setBusy)
  return { onPress: press, disabled: disabled || isBusy }
}
