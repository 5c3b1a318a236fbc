import { getTripRouteError } from 'app/models/trips/tripStatus'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useState } from 'react'

/** Says once that there is no way to the next stop. The map stays free while the truck moves. */
export function TripRouteNotice() {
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
