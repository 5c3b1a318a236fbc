import { SET_CARRIER } from 'app/actions/profile/types'
import { on } from 'app/core/store'
import type { Carrier } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The carrier of the driver. */
export const carrierReducer = createDriverReducer<Carrier | null>(
  [on(SET_CARRIER, (_, { carrier }) => carrier)],
  null,
)

/** In which times are written, unless a stop has its own zone. */
export const getCarrierZone = ({ carrier }: { carrier: Carrier | null }) =>
  carrier?.timezone ?? 'UTC'
