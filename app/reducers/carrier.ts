import { SET_CARRIER } from 'app/actions/profile/types'
import { on } from 'app/core/store'
import type { Carrier } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

export const carrierReducer = createDriverReducer<Carrier | null>(
  [on(SET_CARRIER, (_, { carrier }) => carrier)],
  null,
)

/** Returns the time zone in which times are shown, unless a stop has its own. */
export const getCarrierZone = ({ carrier }: { carrier: Carrier | null }) =>
  carrier?.timezone ?? 'UTC'
