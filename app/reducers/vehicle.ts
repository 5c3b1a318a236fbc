import { SET_VEHICLE } from 'app/actions/vehicleActionTypes'
import type { Vehicle } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The vehicle that the driver drives, with its latest readings. */
export const vehicleReducer = createDriverReducer<Vehicle | null>(
  { [SET_VEHICLE]: (_, { vehicle }: { vehicle: Vehicle | null }) => vehicle },
  null,
)
