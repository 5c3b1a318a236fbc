import { VehicleMotionStatus } from 'app/models/vehicle/connectionStatus'
import { useAppSelector } from './store'

/**
 * Returns true while the truck is moving. During that time, the driver may only look at the screen.
 */
export const useIsMoving = () =>
  useAppSelector(
    ({ vehicle, device }) =>
      VehicleMotionStatus._fromState(vehicle, device) === VehicleMotionStatus.InMotion,
  )
