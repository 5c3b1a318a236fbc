import { type FmcsaTransfer, SET_FMCSA_TRANSFER } from 'app/actions/dotInspection/types'
import { USER_WILL_LOGOUT } from 'app/actions/profile/types'
import { on } from 'app/core/store'
import { createDriverReducer } from './createDriverReducer'

/**
 * The latest transfer since the login. A transfer that is no longer stored here has been given up.
 */
export const fmcsaTransferReducer = createDriverReducer<FmcsaTransfer | null>(
  [on(SET_FMCSA_TRANSFER, (_, { transfer }) => transfer), on(USER_WILL_LOGOUT, () => null)],
  null,
)
