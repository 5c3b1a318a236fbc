import { getLogNow } from 'app/models/log/logClock'
import type { State } from 'app/types'
import { useCallback } from 'react'
import { useStore } from 'react-redux'

/** Returns a function that returns the current time according to the log's clock. */
export function useLogClock() {
  const store = useStore<State>()
  return useCallback(() => getLogNow(store.getState()), [store])
}
