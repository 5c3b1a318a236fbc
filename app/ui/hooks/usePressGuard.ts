import { isPromise } from 'app/core/async/isPromise'
import { useCallback, useRef } from 'react'

/** A press action; one that returns a promise is busy until that settles. */
export type PressAction = (() => unknown) | null

/**
 * Wraps a press action so that presses are ignored while the promise of the previous one is pending.
 * A control that looks different meanwhile is told by `onBusyChange`.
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
    // A failure stays with the returned promise, so that nobody's silence hides it.
    return Promise.resolve(result).finally(() => setBusy(false))
  }, [onPress, onBusyChange])
}
