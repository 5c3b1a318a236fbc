import { onNextFrame } from 'app/platform/nextFrame'
import { useLayoutEffect, useState } from 'react'

/**
 * Returns the previous value until the next frame is drawn, so that other changes appear first.
 * Whatever depends on the value is then rendered in one go, which `useDeferredValue` would
 * interrupt.
 */
export function useAfterFrame<T>(value: T): T {
  const [shown, show] = useState(value)
  useLayoutEffect(() => {
    if (shown !== value) return onNextFrame(() => show(value))
  }, [shown, value])
  return shown
}
