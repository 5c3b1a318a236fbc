import type { Vehicle } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The vehicle that the driver drives, with its latest readings. */
export const vehicleReducer = createDriverReducer<Vehicle | null>({}, null)
