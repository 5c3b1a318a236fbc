export const UPDATE_WORKING_DVIR = 'vehicleInspection/UPDATE_WORKING_DVIR'

/** Puts values into the inspection report that the driver is at work on. */
export const updateWorkingDVIR = (DVIR: object) => ({ type: UPDATE_WORKING_DVIR, DVIR })
