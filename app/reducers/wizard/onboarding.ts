import { createReducer } from 'app/core/store'

export interface OnboardingState {
  /** Typed on one account screen, offered on the others. */
  currentEmail: string
}

export const onboardingWizardReducer = createReducer<OnboardingState>({}, { currentEmail: '' })
