import {
  SET_VEHICLE,
  UPDATE_VEHICLE_DATA,
  UPDATE_VEHICLE_SPEED,
  UPDATE_VEHICLE_STARTUP_DATA,
  VEHICLE_ENGINE_STARTED,
  VEHICLE_ENGINE_STOPPED,
  VEHICLE_INIT_ENGINE,
  VEHICLE_INIT_MOVING,
  VEHICLE_STARTED_MOVING,
  VEHICLE_STOPPED_MOVING,
} from 'app/actions/vehicle/types'
import { on } from 'app/core/store'
import type { RawData, Vehicle } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The vehicle that the driver drives, with its latest readings. */
export const vehicleReducer = createDriverReducer<Vehicle | null>(
  [
    on(SET_VEHICLE, (_, { vehicle }) => vehicle),
    on(
      UPDATE_VEHICLE_SPEED,
      read(({ speed }) => ({ speed })),
    ),
    on(
      VEHICLE_INIT_MOVING,
      read(({ value }: InitialState) => ({ isInMotion: value })),
    ),
    on(
      VEHICLE_STARTED_MOVING,
      read(() => ({ isInMotion: true })),
    ),
    on(
      VEHICLE_STOPPED_MOVING,
      read(() => ({ isInMotion: false })),
    ),
    on(
      VEHICLE_INIT_ENGINE,
      read(({ value }: InitialState) => ({ isEngineRunning: value })),
    ),
    on(
      VEHICLE_ENGINE_STARTED,
      read(({ record }: { record: RawData }) => ({
        isEngineRunning: true,
        startTime: record.time,
        startOdometer: record.odometer,
        startHours: record.engineHours,
      })),
    ),
    on(
      VEHICLE_ENGINE_STOPPED,
      read(() => ({ isEngineRunning: false })),
    ),
    on(
      UPDATE_VEHICLE_DATA,
      read(({ engineHours, vehicleMiles, tripEngineHours, tripVehicleMiles }) => ({
        engineHours,
        vehicleMiles,
        tripEngineHours,
        tripVehicleMiles,
      })),
    ),
    on(
      UPDATE_VEHICLE_STARTUP_DATA,
      read(({ startTime, startOdometer, startHours }) => ({
        startTime,
        startOdometer,
        startHours,
      })),
    ),
  ],
  null,
)

type Readings = Parameters<Vehicle['clone']>[0]

/** What was found when a module connected; null when it can't tell. */
interface InitialState {
  value: boolean | null
}

/** Readings never make a vehicle. */
function read<A = Readings>(getReadings: (action: A) => Readings) {
  return (vehicle: Vehicle | null, action: A) => vehicle?.clone(getReadings(action)) ?? null
}
