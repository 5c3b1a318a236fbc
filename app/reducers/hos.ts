import { createDriverReducer } from './createDriverReducer'

/** The cycles and shifts of the last violation computation. */
export interface HosState {
  cycles: readonly object[]
  shifts: readonly object[]
}

export const hosReducer = createDriverReducer<HosState>({}, { cycles: [], shifts: [] })
