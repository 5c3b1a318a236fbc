import { addWizard, removeWizard } from 'app/actions/wizard'
import type { WizardName } from 'app/reducers/wizard'
import type { State } from 'app/types'
import { useLayoutEffect, useState } from 'react'
import { useStore } from 'react-redux'

/** What a window showed when the phone threw it away. The flow states stay open for the next one. */
const leftOpen = new WeakMap<object, State['nav']>()

/**
 * Keeps flow states open while the component is mounted. What reads them must wait for the result
 * to be true: they open when React commits, after those of the screens left have closed.
 */
export function useWizards(names: readonly WizardName[]): boolean {
  const store = useStore<State>()
  const [isReady, setReady] = useState(names.length === 0)

  useLayoutEffect(() => {
    if (!goOn(store)) for (const name of names) store.dispatch(addWizard(name))
    setReady(true)
    return () => {
      if (leftOpen.has(store)) return
      for (const name of [...names].reverse()) store.dispatch(removeWizard(name))
    }
  }, [store, names])

  return isReady
}

/** For what stands above all stacks: the flow states outlast the window, as the routes do. */
export function useLastingWizards() {
  const store = useStore<State>()
  // React mounts what is within first, and unmounts it last.
  useLayoutEffect(() => {
    leftOpen.delete(store)
    return () => {
      leftOpen.set(store, store.getState().nav)
    }
  }, [store])
}

/** Whether the flow states are still open from the last window. Those of other routes are closed. */
function goOn(store: ReturnType<typeof useStore<State>>) {
  const routes = leftOpen.get(store)
  if (!routes) return false
  const { nav, wizard } = store.getState()
  if (routes === nav) return true
  leftOpen.delete(store)
  for (const name of wizard._active) store.dispatch(removeWizard(name))
  return false
}
