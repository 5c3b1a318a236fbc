/*
 * Builds the store action that delivers a driver's cycles and shifts together.
 */
import type { Cycle, Shift } from 'app/models/hos'
import { UPDATE_CYCLES_SHIFTS } from './violations/types'

export const updateCyclesShifts = (cycles: readonly Cycle[], shifts: readonly Shift[]) => ({
  type: UPDATE_CYCLES_SHIFTS,
  cycles,
  shifts,
})
