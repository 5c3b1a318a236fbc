import { SET_CONNECT_ELD_ERROR, SET_IS_NEW_DEVICE } from 'app/actions/connectEld/types'
import { createReducer, on } from 'app/core/store'
import { BleEldError } from 'app/models/vehicle/BleEldError'

export interface ConnectEldState {
  /** True if the selected module is new and waits for the driver's confirmation. */
  isNewEldDevice: boolean
  eldError: BleEldError
}

export const connectEldWizardReducer = createReducer<ConnectEldState>(
  [
    on(SET_IS_NEW_DEVICE, (state, { isNewEldDevice }) => ({ ...state, isNewEldDevice })),
    on(SET_CONNECT_ELD_ERROR, (state, { eldError }) => ({ ...state, eldError })),
  ],
  { isNewEldDevice: false, eldError: BleEldError.NoError },
)
