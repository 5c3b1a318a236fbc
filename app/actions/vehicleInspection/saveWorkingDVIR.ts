import { withBusyFlag } from 'app/actions/busy'
import { lazySync } from 'app/actions/sync'
import { changeVehicle } from 'app/actions/vehicle'
import { assert } from 'app/core/assert'
import type { DVIR, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { completeDVIR, type WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import { saveDVIR } from 'app/services/localStorage/dvirs'
import { getVehicleByVin } from 'app/services/localStorage/vehicles'
import type { AsyncAction } from 'app/types'
import { updateDVIRLists } from './lists'
import { sendDVIRUpdate } from './sendDVIRUpdate'
import { updateWorkingDVIR } from './workingDVIR'

/**
 * Stores a new report, which is uploaded once the phone is online. Sends a corrected report right
 * away.
 */
export const saveWorkingDVIR = () =>
  withBusyFlag<DVIR>('SAVING DVIR', async ({ db, dispatch, getState }) => {
    const { vehicleInspection } = getState().wizard
    assert(vehicleInspection, 'no inspection is open')
    const working = getWorkingDVIR(vehicleInspection)
    if (working.remoteId) return dispatch(sendDVIRUpdate(completeDVIR(working)))
    const { id: vehicleId } = await dispatch(storeVehicle(working))
    // A driver who went back to a new report may have picked another truck, which needs its own
    // report.
    if (working.id && working.vehicleId === vehicleId) {
      return dispatch(sendDVIRUpdate(completeDVIR(working)))
    }
    const dvir = await db.dispatch(saveDVIR(completeDVIR({ ...working, id: null, vehicleId })))
    // If the trip can't record the inspection, the driver's next try must not create a second
    // report.
    dispatch(updateWorkingDVIR({ id: dvir.id, vehicleId, defects: dvir.defects }))
    dispatch(updateDVIRLists([dvir]))
    dispatch(lazySync([SyncResources.UPLOAD_DVIRS]))
    return dvir
  })

/**
 * Returns the stored vehicle. Stores it first if it is only known from a search or from its module.
 */
const storeVehicle =
  ({ carrierId, vehicle }: WorkingDVIR): AsyncAction<Vehicle> =>
  async ({ db, dispatch }) => {
    assert(carrierId && vehicle, 'the inspection has no carrier or no vehicle')
    if (vehicle.id) return vehicle
    const stored = await db.dispatch(getVehicleByVin(carrierId, vehicle.vin))
    return stored ?? dispatch(changeVehicle(vehicle, () => ({ carrierId })))
  }
