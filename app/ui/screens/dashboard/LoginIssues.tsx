/*
 * Turns the login flag in the store into a modal. When the flag is set, the effect copies the
 * issues into local state and clears the flag, so the modal no longer depends on it.
 */
import { setDriverModalNotificationFlag } from 'app/actions/notifications'
import { getLoginIssues } from 'app/actions/profile'
import { ModalTypes } from 'app/models/notifications'
import type { State } from 'app/types'
import { WarningModal } from 'app/ui/components/WarningModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useEffect, useState } from 'react'
import { useStore } from 'react-redux'

/** Lists the issues that need the driver's attention, once after each login. */
export function LoginIssues() {
  // The store is read inside the effect without subscribing, so later state changes don't alter
  // the list.
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const isDue = useAppSelector(state => state.notifications.driverLoginNotificationFlag)
  const [issues, setIssues] = useState<readonly string[]>([])
  const [isShown, setShown] = useState(false)

  useEffect(() => {
    if (!isDue) return
    const found = getLoginIssues(store.getState())
    setIssues(found)
    setShown(found.length > 0)
    // Without this, mounting the component again would show the list again.
    dispatch(setDriverModalNotificationFlag(ModalTypes.IssueListOnLogin, false))
  }, [isDue, store, dispatch])

  return (
    <WarningModal
      visible={isShown}
      titleText="The following issues may require your attention:"
      issues={issues}
      onContinue={() => setShown(false)}
    />
  )
}
