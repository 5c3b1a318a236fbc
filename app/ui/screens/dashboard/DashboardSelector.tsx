import { MovingContext } from 'app/ui/components/Touchables'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { Dashboard } from './Dashboard'

interface DashboardSelectorProps {
  onShowMenu: () => unknown
  onLog: (
    tripWorkflowStyle: boolean,
    showRoutingButton: boolean,
    showOffDutyDial: boolean,
  ) => unknown
  onStandardTripConfig: () => unknown
  onDevice: () => unknown
  onDutyStatus: () => unknown
  onMessaging: () => unknown
  // For the dashboard with the map.
  onTrip: () => unknown
  onItinerary: (destinationName: string) => unknown
  onTaskForm: () => unknown
  onWorkflowTripConfig: () => unknown
  onDVIR: () => unknown
  onRoutingParams: () => unknown
}

/** The first screen of a driver at work. */
export function DashboardSelector({
  onLog,
  onStandardTripConfig,
  ...exits
}: DashboardSelectorProps) {
  const isMoving = useIsMoving()
  return (
    <MovingContext value={isMoving}>
      <Dashboard
        {...exits}
        onLog={() => onLog(false, false, false)}
        onTripConfig={onStandardTripConfig}
      />
    </MovingContext>
  )
}
