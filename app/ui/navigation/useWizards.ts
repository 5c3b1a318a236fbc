import { addWizard, removeWizard } from 'app/actions/wizard'
import type { WizardName } from 'app/reducers/wizard'
import type { State } from 'app/types'
import { useLayoutEffect, useState } from 'react'
import { useStore } from 'react-redux'

type Store = ReturnType<typeof useStore<State>>

/**
 * The routes at the time when the phone destroyed the window. The wizards don't change until a new
 * window is drawn.
 */
const windowless = new WeakMap<Store, State['nav']>()

/**
 * Keeps wizards open while the component is mounted. A wizard is the store's state for a flow of
 * screens. Components that read its wizards must wait until this returns true. They open when React
 * commits, after the wizards of the previous screens have closed.
 */
export function useWizards(names: readonly WizardName[]): boolean {
  const store = useStore<State>()
  const [isReady, setReady] = useState(names.length === 0)

  useLayoutEffect(() => {
    closeOutdated(store)
    if (!windowless.has(store)) for (const name of names) store.dispatch(addWizard(name))
    setReady(true)
    return () => {
      if (!windowless.has(store)) close(store, [...names].reverse())
    }
  }, [store, names])

  return isReady
}

/**
 * Keeps wizards open when the phone replaces the window. Call this in the component around all
 * stacks. React unmounts it before the stacks and mounts it after them, so they can tell whether
 * the whole window is closing or opening.
 */
export function useLastingWizards() {
  const store = useStore<State>()
  useLayoutEffect(() => {
    windowless.delete(store)
    return () => {
      windowless.set(store, store.getState().nav)
    }
  }, [store])
}

/**
 * Closes all wizards if the routes have changed while there was no window, because the new window
 * has other screens.
 */
function closeOutdated(store: Store) {
  const { nav, wizard } = store.getState()
  if (!windowless.has(store) || windowless.get(store) === nav) return
  windowless.delete(store)
  close(store, wizard._active)
}

function close(store: Store, names: readonly WizardName[]) {
  for (const name of names) store.dispatch(removeWizard(name))
}
