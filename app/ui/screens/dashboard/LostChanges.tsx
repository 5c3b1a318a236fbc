import { describeLostChanges, forgetLostChanges } from 'app/actions/profile'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useEffect, useState } from 'react'

/** Tells what this phone had not sent before another one went on with the driver's logs. */
export function LostChanges() {
  const dispatch = useAppDispatch()
  const isMoving = useIsMoving()
  // Only a log-in and a synchronisation replace logs.
  const isSyncing = useAppSelector(state => state.sync.isSyncing)
  const [lostChanges, setLostChanges] = useState('')
  const [readChanges, setReadChanges] = useState('')
  useEffect(() => {
    if (!isSyncing) dispatch(describeLostChanges()).then(setLostChanges)
  }, [dispatch, isSyncing])

  const dismiss = () => {
    setReadChanges(lostChanges)
    return dispatch(forgetLostChanges())
  }
  return (
    <ErrorModal
      visible={!isMoving && lostChanges !== '' && lostChanges !== readChanges}
      errorText={lostChanges}
      onButtonPress={dismiss}
    />
  )
}
