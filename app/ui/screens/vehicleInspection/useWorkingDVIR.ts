import type { WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import type { State } from 'app/types'
import { useAppSelector } from 'app/ui/hooks/store'

const none: WorkingDVIR = {}

/** Empty after a log-out, which closes the inspection before its screen. */
export const getWorking = ({ wizard }: State) =>
  wizard.vehicleInspection ? getWorkingDVIR(wizard.vehicleInspection) : none

/** The report that the driver is at work on. */
export const useWorkingDVIR = () => useAppSelector(getWorking)
