import { actionType } from 'app/core/store'
import type { StopMode } from 'app/models/log/specialUse'
import type { RawData, Vehicle } from 'app/models/ModelRegistry'

interface Recorded {
  /** The module's record that shows this. */
  record: RawData
}

/**
 * The state that was found when a module connected. Both values are null once it is no longer
 * known.
 */
interface InitialState {
  value: boolean | null
  record: RawData | null
}

export const SET_VEHICLE = actionType<{ vehicle: Vehicle | null }>('vehicle/SET')
export const UPDATE_VEHICLE_SPEED = actionType<Pick<Vehicle, 'speed'>>('vehicle/UPDATE_SPEED')
export const VEHICLE_INIT_MOVING = actionType<InitialState>('vehicle/INIT_MOVING')
export const VEHICLE_STARTED_MOVING = actionType<Recorded>('vehicle/STARTED_MOVING')
/** The truck is still moving after something else has changed the log. */
export const VEHICLE_KEEPS_MOVING = actionType<Recorded>('vehicle/KEEPS_MOVING')
/** The truck was moving, according to a record that arrived late. */
export const VEHICLE_WAS_MOVING = actionType<Recorded>('vehicle/WAS_MOVING')
export const VEHICLE_STOPPED_MOVING = actionType<Recorded>('vehicle/STOPPED_MOVING')
export const VEHICLE_INIT_ENGINE = actionType<InitialState>('vehicle/INIT_ENGINE')
export const VEHICLE_ENGINE_STARTED = actionType<Recorded>('vehicle/ENGINE_STARTED')
export const VEHICLE_ENGINE_STOPPED = actionType<Recorded>('vehicle/ENGINE_STOPPED')
export const BEGIN_STOPPED_PROCESSING = actionType<Recorded & { mode: StopMode }>(
  'vehicle/BEGIN_STOPPED_PROCESSING',
)
export const UPDATE_VEHICLE_DATA =
  actionType<
    Pick<Vehicle, 'engineHours' | 'vehicleMiles' | 'tripEngineHours' | 'tripVehicleMiles'>
  >('vehicle/UPDATE_DATA')
export const UPDATE_VEHICLE_STARTUP_DATA = actionType<
  Pick<Vehicle, 'startTime' | 'startOdometer' | 'startHours'>
>('vehicle/UPDATE_STARTUP_DATA')
