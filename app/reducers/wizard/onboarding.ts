import { SET_CURRENT_EMAIL } from 'app/actions/onboarding/types'
import { createReducer } from 'app/core/store'

export interface OnboardingState {
  /** Typed on one account screen, offered on the others. */
  currentEmail: string
}

export const onboardingWizardReducer = createReducer<OnboardingState>(
  { [SET_CURRENT_EMAIL]: (state, { email }) => ({ ...state, currentEmail: email }) },
  { currentEmail: '' },
)
