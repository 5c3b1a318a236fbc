import { getLogNow } from 'app/models/log/logClock'
import type { State } from 'app/types'
import { useCallback } from 'react'
import { useStore } from 'react-redux'

/** Gives the present time as the log has it, whenever it is asked. */
export function useLogClock() {
  const store = useStore<State>()
  return useCallback(() => getLogNow(store.getState()), [store])
}
