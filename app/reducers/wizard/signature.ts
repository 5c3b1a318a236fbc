import { createReducer } from 'app/core/store'

export interface SignatureState {
  /** The drawn picture as a data URI. */
  signature: string | null
  firstName: string | null
  lastName: string | null
}

type Name = Pick<SignatureState, 'firstName' | 'lastName'>

export const signatureWizardReducer = createReducer<SignatureState>(
  {
    SET_SIGNATURE: (state, { signature }: { signature: string | null }) => ({
      ...state,
      signature,
    }),
    SET_NAME: (state, { firstName, lastName }: Name) => ({ ...state, firstName, lastName }),
  },
  { signature: null, firstName: null, lastName: null },
)
