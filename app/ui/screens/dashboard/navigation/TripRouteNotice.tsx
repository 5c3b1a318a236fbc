import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import { getTripRouteError } from 'app/models/tripWorkflow/tripStatus'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useState } from 'react'

/** Says that there is no way to the next stop, and once more to a driver who sets off all the same. */
export function TripRouteNotice() {
  const hasSetOff = useAppSelector(
    state => findDriveUnderWay(state.tripWorkflow.activeWorkflow) !== null,
  )
  return <RouteNotice key={String(hasSetOff)} />
}

/** The map stays free while the truck moves. */
function RouteNotice() {
  const isMoving = useIsMoving()
  const error = useAppSelector(state => getTripRouteError(state.tripWorkflow.activeWorkflow))
  const [known, setKnown] = useState<string | null>(null)
  if (error === null && known !== null) setKnown(null)
  return (
    <ErrorModal
      visible={error !== null && error !== known && !isMoving}
      errorText="Unable to generate route information from your current location. Recalculating..."
      onButtonPress={() => setKnown(error)}
    />
  )
}
