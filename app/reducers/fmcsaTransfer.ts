import { type FmcsaTransfer, SET_FMCSA_TRANSFER } from 'app/actions/dotInspection/types'
import { USER_WILL_LOGOUT } from 'app/actions/profile/types'
import { on } from 'app/core/store'
import { createDriverReducer } from './createDriverReducer'

/**
 * The driver's latest transfer of logs to the regulator. A transfer stops when it is no longer
 * stored here, because the driver has logged out or started another one.
 */
export const fmcsaTransferReducer = createDriverReducer<FmcsaTransfer | null>(
  [on(SET_FMCSA_TRANSFER, (_, { transfer }) => transfer), on(USER_WILL_LOGOUT, () => null)],
  null,
)
