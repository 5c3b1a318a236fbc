import { VehicleMotionStatus } from 'app/models/vehicle/connectionStatus'
import { MovingContext } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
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
  const isMoving = useAppSelector(
    ({ vehicle, device }) =>
      VehicleMotionStatus._fromState(vehicle, device) === VehicleMotionStatus.InMotion,
  )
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
