import { createReducer } from 'app/core/store'

export interface ConnectEldState {
  /** The picked module is new and waits for the driver's confirmation. */
  isNewEldDevice: boolean
  /** The kind of error, or "". */
  eldError: string
}

export const connectEldWizardReducer = createReducer<ConnectEldState>([], {
  isNewEldDevice: false,
  eldError: '',
})
