/*
 * Tracks a component's pending timers in a set, which they leave when they fire or are cancelled,
 * so that unmounting can cancel the rest.
 */
import { useEffect, useState } from 'react'

/** One-shot timers that end with the component; `setTimeout` gives a function that cancels. */
export function useTimers() {
  // The initializer runs once per mounted component, so the set survives renders.
  const [timers] = useState(createTimers)
  useEffect(() => timers.cancelAll, [timers])
  return timers
}

function createTimers() {
  const pending = new Set<ReturnType<typeof setTimeout>>()
  const cancel = (timer: ReturnType<typeof setTimeout>) => {
    clearTimeout(timer)
    pending.delete(timer)
  }
  return {
    setTimeout(action: () => void, delay: number) {
      // This calls the global function, not the method around it, because a method's name isn't in
      // scope in its body.
      const timer = setTimeout(() => {
        pending.delete(timer)
        action()
      }, delay)
      pending.add(timer)
      return () => cancel(timer)
    },
    cancelAll: () => pending.forEach(cancel),
  }
}
