import { createReducer } from 'app/core/store'
import type { Vehicle } from 'app/models/ModelRegistry'

/** The vehicle that the driver drives, with its latest readings. */
export const vehicleReducer = createReducer<Vehicle | null>({}, null)
