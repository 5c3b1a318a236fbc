import type { WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import type { State } from 'app/types'
import { useAppSelector } from 'app/ui/hooks/store'

const none: WorkingDVIR = {}

/**
 * Returns the report that the driver is working on. Logging out closes the inspection before its
 * screen, so the report is empty then.
 */
export const getWorking = ({ wizard }: State) =>
  wizard.vehicleInspection ? getWorkingDVIR(wizard.vehicleInspection) : none

/** Returns the report that the driver is working on. */
export const useWorkingDVIR = () => useAppSelector(getWorking)
