/*
 * Stores the drawn signature and the name of the signer. Each action replaces its own part, with
 * both names set together, and null means that nothing has been entered yet.
 */
import { SET_NAME, SET_SIGNATURE } from 'app/actions/signature/types'
import { createReducer, on } from 'app/core/store'

export interface SignatureState {
  /** The drawn picture as a data URI. */
  signature: string | null
  firstName: string | null
  lastName: string | null
}

export const signatureWizardReducer = createReducer<SignatureState>(
  [
    on(SET_SIGNATURE, (state, { signature }) => ({ ...state, signature })),
    on(SET_NAME, (state, { firstName, lastName }) => ({ ...state, firstName, lastName })),
  ],
  { signature: null, firstName: null, lastName: null },
)
