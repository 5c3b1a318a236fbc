import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import { getTripRouteError } from 'app/models/tripWorkflow/tripStatus'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useState } from 'react'

/** Warns the driver that there is no route to the next stop, and again after starting the drive. */
export function TripRouteNotice() {
  const hasSetOff = useAppSelector(
    state => findDriveUnderWay(state.tripWorkflow.activeWorkflow) !== null,
  )
  return <RouteNotice key={String(hasSetOff)} />
}

/** Shows the warning unless the truck is moving, because the map has to stay visible then. */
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
