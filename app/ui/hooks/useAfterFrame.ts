import { onNextFrame } from 'app/platform/nextFrame'
import { useLayoutEffect, useState } from 'react'

/**
 * The value as it was until the next frame has been drawn, so that whatever else has changed is seen
 * first. What depends on it is then drawn in one go, which React's own deferring would interrupt.
 */
export function useAfterFrame<T>(value: T): T {
  const [shown, show] = useState(value)
  useLayoutEffect(() => {
    if (shown !== value) return onNextFrame(() => show(value))
  }, [shown, value])
  return shown
}
