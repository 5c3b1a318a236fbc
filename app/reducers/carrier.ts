import { createReducer } from 'app/core/store'
import type { Carrier } from 'app/models/ModelRegistry'

/** The carrier of the driver. */
export const carrierReducer = createReducer<Carrier | null>({}, null)
