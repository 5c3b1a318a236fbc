import { addWizard, removeWizard } from 'app/actions/wizard'
import type { WizardName } from 'app/reducers/wizard'
import type { State } from 'app/types'
import { useLayoutEffect, useState } from 'react'
import { useStore } from 'react-redux'

type Store = ReturnType<typeof useStore<State>>

/**
 * The routes at the time when the phone threw the window away. Until a new one is drawn, the flow
 * states stay as they are.
 */
const windowless = new WeakMap<Store, State['nav']>()

/**
 * Keeps flow states open while the component is mounted. What reads them must wait for the result
 * to be true: they open when React commits, after those of the screens left have closed.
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
 * For the component around all stacks. React unmounts it before them, and mounts it after them: so
 * they find out that the whole window goes or comes.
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

/** If the routes have changed without a window, the new one has other screens: all begin anew. */
function closeOutdated(store: Store) {
  const { nav, wizard } = store.getState()
  if (!windowless.has(store) || windowless.get(store) === nav) return
  windowless.delete(store)
  close(store, wizard._active)
}

function close(store: Store, names: readonly WizardName[]) {
  for (const name of names) store.dispatch(removeWizard(name))
}
