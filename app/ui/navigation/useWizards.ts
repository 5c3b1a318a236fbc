import { addWizard, removeWizard } from 'app/actions/wizard'
import type { WizardName } from 'app/reducers/wizard'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useLayoutEffect, useState } from 'react'

/**
 * Keeps flow states open while the component is mounted. What reads them must wait for the result
 * to be true: they open when React commits, after those of the screens left have closed.
 */
export function useWizards(names: readonly WizardName[]): boolean {
  const dispatch = useAppDispatch()
  const [isReady, setReady] = useState(names.length === 0)

  useLayoutEffect(() => {
    for (const name of names) dispatch(addWizard(name))
    setReady(true)
    return () => {
      for (const name of [...names].reverse()) dispatch(removeWizard(name))
    }
  }, [dispatch, names])

  return isReady
}
