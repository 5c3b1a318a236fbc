import { UPDATE_CYCLES_SHIFTS } from 'app/actions/violations/types'
import { on } from 'app/core/store'
import type { Cycle, Shift } from 'app/models/hos'
import { createDriverReducer } from './createDriverReducer'

/** The cycles and shifts from the latest calculation of violations. */
export interface HosState {
  cycles: readonly Cycle[]
  shifts: readonly Shift[]
}

export const hosReducer = createDriverReducer<HosState>(
  [on(UPDATE_CYCLES_SHIFTS, (state, { cycles, shifts }) => ({ ...state, cycles, shifts }))],
  { cycles: [], shifts: [] },
)
