import {
  beginNewDVIR,
  initializeWorkingDVIRWithUnresolvedDefects,
  loadVehicleDVIRs,
  saveWorkingDVIR,
  setUpWorkingDVIR,
  signWorkingDVIR,
  updateDefectInWorkingDVIR,
} from 'app/actions/vehicleInspection'
import { addWizard } from 'app/actions/wizard'
import { Vehicle } from 'app/models/ModelRegistry'
import { DVIRDefect } from 'app/models/vehicleInspection/DVIRParts'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import type { ActionContext } from 'app/types'
import type { BackendServer } from '../backend/BackendServer'

type Phone = Pick<ActionContext, 'dispatch' | 'getState'> & { server?: BackendServer }

export const signature = { signatureData: 'data:image/png;base64,AAAA', notes: 'Looked at twice' }

/** Does what the screens of an inspection do. The driver has to be logged in. */
export function openInspections({ dispatch, getState, server }: Phone) {
  if (!getState().wizard.vehicleInspection) dispatch(addWizard('vehicleInspection'))
  const getWizard = () => getState().wizard.vehicleInspection!

  /** Starts an inspection, up to the screen with the defects. */
  const begin = async (vehicle: Vehicle) => {
    dispatch(
      setUpWorkingDVIR({
        vehicle,
        vehicleOdometer: 500,
        inspectedAt: Temporal.Now.instant(),
        locationDescription: 'MO Kansas City',
      }),
    )
    await dispatch(loadVehicleDVIRs(vehicle, { refresh: true }))
    await dispatch(initializeWorkingDVIRWithUnresolvedDefects())
  }

  const finish = (notes = signature.notes) => {
    dispatch(signWorkingDVIR(signature.signatureData, notes))
    return dispatch(saveWorkingDVIR())
  }

  /** Inspects the office's first truck from start to end, even if the phone doesn't know it yet. */
  const report = async (...units: string[]) => {
    dispatch(beginNewDVIR())
    await begin(Vehicle.fromBackend(server!.db.vehicles.all()[0], getState().carrier!))
    for (const unit of units) dispatch(updateDefectInWorkingDVIR(new DVIRDefect({ unit })))
    return finish()
  }

  return { begin, finish, report, getWizard, getWorking: () => getWorkingDVIR(getWizard()) }
}
