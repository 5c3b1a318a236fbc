import { SET_CURRENT_EMAIL } from 'app/actions/onboarding/types'
import { createReducer, on } from 'app/core/store'

export interface OnboardingState {
  /** The email address that was entered on one account screen, to suggest it on the others. */
  currentEmail: string
}

export const onboardingWizardReducer = createReducer<OnboardingState>(
  [on(SET_CURRENT_EMAIL, (state, { email }) => ({ ...state, currentEmail: email }))],
  { currentEmail: '' },
)
