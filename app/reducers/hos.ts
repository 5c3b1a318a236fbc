import { createReducer } from 'app/core/store'

/** The cycles and shifts of the last violation computation. */
export interface HosState {
  cycles: readonly object[]
  shifts: readonly object[]
}

export const hosReducer = createReducer<HosState>({}, { cycles: [], shifts: [] })
