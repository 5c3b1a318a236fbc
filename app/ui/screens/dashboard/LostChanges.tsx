import { describeLostChanges, forgetLostChanges } from 'app/actions/profile'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useEffect, useState } from 'react'

/**
 * Tells what this phone had not sent before another one went on with the driver's logs, and what was
 * entered while its clock was wrong.
 */
export function LostChanges() {
  const dispatch = useAppDispatch()
  const isMoving = useIsMoving()
  const isSyncing = useAppSelector(state => state.sync.isSyncing)
  const dailyLogs = useAppSelector(state => state.dailyLogs.all)
  const [lostChanges, setLostChanges] = useState('')
  const [readChanges, setReadChanges] = useState('')
  useEffect(() => {
    // Logs that change may have lost something. Without any, nothing can be entered again.
    if (isSyncing || dailyLogs.length === 0) return
    void dispatch(describeLostChanges()).then(setLostChanges)
  }, [dispatch, isSyncing, dailyLogs])

  // Whatever is lost later is told, too, even if it reads the same.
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
