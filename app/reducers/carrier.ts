import { SET_CARRIER } from 'app/actions/profile/types'
import type { Carrier } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The carrier of the driver. */
export const carrierReducer = createDriverReducer<Carrier | null>(
  { [SET_CARRIER]: (_, { carrier }: { carrier: Carrier | null }) => carrier },
  null,
)
