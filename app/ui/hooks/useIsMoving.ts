import { VehicleMotionStatus } from 'app/models/vehicle/connectionStatus'
import { useAppSelector } from './store'

/** Whether the truck moves, so that the driver may only look. */
export const useIsMoving = () =>
  useAppSelector(
    ({ vehicle, device }) =>
      VehicleMotionStatus._fromState(vehicle, device) === VehicleMotionStatus.InMotion,
  )
