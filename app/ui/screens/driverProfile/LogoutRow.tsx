/*
 * Runs the logout as a chain of checks: open issues first, then the duty status, then the logout
 * itself. Each step either goes on to the next or opens a dialog, whose answer resumes the chain.
 * One reason value selects the text and the buttons of the second dialog and tells the handlers
 * where to continue. The parent's callback runs only at the end, after the logout has succeeded or
 * the driver has accepted the warning.
 */
import {
  continueLogoutAfterFailure,
  describeUnsentChanges,
  getLogoutIssues,
  getStatusText,
  isInMovingStatus,
  isUnrecoverable,
  markUserAsLoggedOut,
  resumeAfterFailedLogout,
} from 'app/actions/profile'
import { SyncCanceled } from 'app/actions/sync'
import { WarningModal } from 'app/ui/components/WarningModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useState } from 'react'
import { shallowEqual } from 'react-redux'
import { LogoutWarningModal } from './LogoutWarningModal'
import { SettingRow } from './rows'

/** Reasons to warn the driver during logout. */
const LogoutWarningReasons = {
  UnrecoverableError: 'unrecoverableError',
  SyncError: 'syncError',
  DutyStatusConcern: 'dutyStatusConcern',
  LeftBehind: 'leftBehind',
} as const

/**
 * Derived from the object above, so a new reason there also becomes part of this type.
 */
type LogoutWarningReason = (typeof LogoutWarningReasons)[keyof typeof LogoutWarningReasons]

const { DutyStatusConcern, LeftBehind, SyncError, UnrecoverableError } = LogoutWarningReasons

/** Logs the driver out, after warning about anything that the driver should know first. */
export function LogoutRow({ onLogout }: { onLogout: () => unknown }) {
  const dispatch = useAppDispatch()
  // Compares the lists item by item, so a new array with the same issues doesn't redraw the row.
  const issues = useAppSelector(getLogoutIssues, shallowEqual)
  const isInMotion = useAppSelector(isInMovingStatus)
  const statusText = useAppSelector(getStatusText)
  const [showsIssues, setShowsIssues] = useState(false)
  // Null hides the warning dialog.
  const [reason, setReason] = useState<LogoutWarningReason | null>(null)
  // Holds the text from the moment of the failure or the logout, so the dialog doesn't depend on
  // later changes in the store.
  const [unsentChanges, setUnsentChanges] = useState('')

  const start = () => (issues.length > 0 ? setShowsIssues(true) : checkDutyStatus())

  // Closes the list of issues first, so that it can't cover the next dialog. It is also the direct
  // start if there are no issues.
  const checkDutyStatus = () => {
    setShowsIssues(false)
    return isInMotion ? setReason(DutyStatusConcern) : logOut()
  }

  const logOut = async () => {
    try {
      await dispatch(markUserAsLoggedOut({ canCancel: true }))
    } catch (error) {
      // The driver canceled the sync, so there is nothing to warn about. The app just resumes.
      if (error instanceof SyncCanceled) return dispatch(resumeAfterFailedLogout())
      // The text is set before the reason, because the reason is what opens the dialog.
      setUnsentChanges(await dispatch(describeUnsentChanges()))
      return setReason(isUnrecoverable(error) ? UnrecoverableError : SyncError)
    }
    // Some changes may stay on the phone, for example because the backend refused them. That
    // doesn't prevent the logout, but the driver has to know about it.
    const leftBehind = await dispatch(describeUnsentChanges())
    // An empty description means that nothing was left behind, so no dialog is needed.
    if (!leftBehind) return onLogout()
    setUnsentChanges(leftBehind)
    setReason(LeftBehind)
  }

  // Continues according to the reason. After a duty status warning the logout hasn't begun yet,
  // after a sync problem it has to be completed, and after LeftBehind it is already done. The
  // reason read here is still the one from the last render, although the state has just been
  // cleared.
  const ignoreWarning = async () => {
    setReason(null)
    if (reason === DutyStatusConcern) return logOut()
    try {
      if (reason !== LeftBehind) await dispatch(continueLogoutAfterFailure())
    } catch {
      // Completing the logout failed as well. The warning opens again, now with a CANCEL button,
      // even if the first error was unrecoverable.
      return setReason(SyncError)
    }
    await onLogout()
  }

  // Only a failed sync needs to be undone. For a duty status warning, closing the dialog is
  // enough, because nothing has started.
  const heedWarning = async () => {
    setReason(null)
    if (reason === SyncError) await dispatch(resumeAfterFailedLogout())
  }

  return (
    <>
      <SettingRow icon="sign-out" text="Log out" onPress={start} />
      <WarningModal
        visible={showsIssues}
        titleText="The following issues may require your attention:"
        issues={issues}
        continueButtonText="LOG OUT"
        onContinue={checkDutyStatus}
        onCancel={() => setShowsIssues(false)}
      />
      <LogoutWarningModal
        visible={reason !== null}
        mainText={reason ? describeReason(reason, statusText, unsentChanges) : ''}
        showCancelButton={reason === SyncError || reason === DutyStatusConcern}
        onContinue={ignoreWarning}
        onCancel={heedWarning}
      />
    </>
  )
}

/**
 * The list of unsent changes may be empty. The two sync texts add its blank lines only together
 * with the list, so no gap remains.
 */
function describeReason(reason: LogoutWarningReason, dutyStatus: string, unsentChanges: string) {
  switch (reason) {
    case UnrecoverableError:
      return `There was an error while syncing your profile and you will be logged out immediately. You may only be logged into one app at a time.${unsentChanges && `\n\n${unsentChanges}`}`
    case SyncError:
      return `There was an error while syncing your profile. If you continue it's possible recent changes may be lost.\n\n${unsentChanges && `${unsentChanges}\n\n`}Are you sure?`
    case DutyStatusConcern:
      return `Your current duty status is ${dutyStatus}. Are you sure you want to log out without changing your duty status?`
    case LeftBehind:
      return `You are logged out.\n\n${unsentChanges}`
  }
}
