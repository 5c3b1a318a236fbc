/*
 * Holds one vehicle, or null while there is none. SET_VEHICLE replaces the whole value, whereas
 * the other actions go through `read`, which picks the changed readings out of the action and
 * passes them to the `clone` method of the current vehicle. Readings therefore count only once a
 * vehicle has been set, and SET_VEHICLE discards those collected before it.
 */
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
import { type ActionType, type ActionWith, on } from 'app/core/store'
import type { Vehicle } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The driver's current vehicle, with its latest readings. */
export const vehicleReducer = createDriverReducer<Vehicle | null>(
  [
    on(SET_VEHICLE, (_, { vehicle }) => vehicle),
    read(UPDATE_VEHICLE_SPEED, ({ speed }) => ({ speed })),
    read(VEHICLE_INIT_MOVING, ({ value }) => ({ isInMotion: value })),
    read(VEHICLE_STARTED_MOVING, () => ({ isInMotion: true })),
    read(VEHICLE_STOPPED_MOVING, () => ({ isInMotion: false })),
    read(VEHICLE_INIT_ENGINE, ({ value }) => ({ isEngineRunning: value })),
    read(VEHICLE_ENGINE_STARTED, ({ record }) => ({
      isEngineRunning: true,
      startTime: record.time,
      startOdometer: record.odometer,
      startHours: record.engineHours,
    })),
    read(VEHICLE_ENGINE_STOPPED, () => ({ isEngineRunning: false })),
    read(UPDATE_VEHICLE_DATA, ({ type, ...readings }) => readings),
    read(UPDATE_VEHICLE_STARTUP_DATA, ({ type, ...readings }) => readings),
  ],
  null,
)

/**
 * Derived from the parameter of `clone`, so the compiler rejects a handler that returns something
 * `clone` doesn't accept.
 */
type Readings = Parameters<Vehicle['clone']>[0]

/** Handles new readings. They are ignored if there is no vehicle. */
function read<Payload>(
  type: ActionType<Payload>,
  getReadings: (action: ActionWith<Payload>) => Readings,
) {
  // Without a vehicle, `?.` skips `getReadings` as well, and `?? null` turns the resulting
  // undefined back into the empty state.
  return on<Vehicle | null, Payload>(
    type,
    (vehicle, action) => vehicle?.clone(getReadings(action)) ?? null,
  )
}
