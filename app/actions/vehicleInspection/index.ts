import { UPDATE_WORKING_DVIR } from './types'

export * from './types'

/** Puts values into the inspection report that the driver is at work on. */
export const updateWorkingDVIR = (DVIR: object) => ({ type: UPDATE_WORKING_DVIR, DVIR })
