import { describeLostChanges, forgetLostChanges } from 'app/actions/profile'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useEffect, useState } from 'react'

/**
 * Shows the driver which changes got lost. Either another phone continued the logs before this
 * phone had sent them, or they were entered while this phone's clock was wrong.
 */
export function LostChanges() {
  const dispatch = useAppDispatch()
  const isMoving = useIsMoving()
  const isSyncing = useAppSelector(state => state.sync.isSyncing)
  const dailyLogs = useAppSelector(state => state.dailyLogs.all)
  const [lostChanges, setLostChanges] = useState('')
  const [readChanges, setReadChanges] = useState('')
  useEffect(() => {
    // Check again whenever the logs change, because they may have lost something. Without logs, the
    // driver couldn't enter anything again.
    if (isSyncing || dailyLogs.length === 0) return
    void dispatch(describeLostChanges()).then(setLostChanges)
  }, [dispatch, isSyncing, dailyLogs])

  // Show later losses, too, even if their text is the same.
  if (lostChanges === '' && readChanges !== '') setReadChanges('')

  const dismiss = async () => {
    setReadChanges(lostChanges)
    await dispatch(forgetLostChanges())
    setLostChanges(await dispatch(describeLostChanges()))
  }
  return (
    <ErrorModal
      visible={!isMoving && lostChanges !== '' && lostChanges !== readChanges}
      errorText={lostChanges}
      onButtonPress={dismiss}
    />
  )
}
