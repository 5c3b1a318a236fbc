import { isPromise } from 'app/core/async/isPromise'
import { useCallback, useRef } from 'react'

/**
 * Runs when a control is pressed. If it returns a promise, the control is busy until that settles.
 */
export type PressAction = (() => unknown) | null

/**
 * Wraps a press action so that presses are ignored while the promise of the previous one is
 * pending. `onBusyChange` lets a control look different during that time.
 */
export function usePressGuard(
  onPress: PressAction | undefined,
  onBusyChange?: (isBusy: boolean) => void,
) {
  const isBusy = useRef(false)
  return useCallback(() => {
    if (!onPress || isBusy.current) return undefined
    const result = onPress()
    if (!isPromise(result)) return result
    const setBusy = (busy: boolean) => {
      isBusy.current = busy
      onBusyChange?.(busy)
    }
    setBusy(true)
    // The returned promise still rejects, so a failure that no caller handles is reported.
    return Promise.resolve(result).finally(() => setBusy(false))
  }, [onPress, onBusyChange])
}
