import { withBusyFlag } from 'app/actions/busy'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { completeDVIR, type WorkingDVIR } from 'app/models/inspection/workingDVIR'
import type { DVIR } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import { saveDVIR } from 'app/services/localStorage/dvirs'
import { getVehicleByVin, saveVehicle } from 'app/services/localStorage/vehicles'
import { sendDVIRUpdate } from './sendDVIRUpdate'
import { UPDATE_DVIR_LISTS } from './types'

/** Stores a new report, which is sent when there is a network; sends one that was corrected. */
export const saveWorkingDVIR = () =>
  withBusyFlag<DVIR>('SAVING DVIR', async ({ db, dispatch, getState }) => {
    const { vehicleInspection } = getState().wizard
    assert(vehicleInspection, 'no inspection is open')
    const working = getWorkingDVIR(vehicleInspection)
    if (working.id || working.remoteId) return dispatch(sendDVIRUpdate(completeDVIR(working)))
    const dvir = await db.dispatch(saveNew(working))
    dispatch({ type: UPDATE_DVIR_LISTS, updatedDVIRs: [dvir] })
    dispatch(lazySync([SyncResources.UPLOAD_DVIRS]))
    return dvir
  })

/** With its truck, which the phone may know from a search alone. */
const saveNew =
  (working: WorkingDVIR): StorageOperation<DVIR> =>
  async tx => {
    const { carrierId = null, vehicle } = working
    assert(carrierId && vehicle, 'the inspection has no carrier or no vehicle')
    const { id: vehicleId } =
      (vehicle.id && vehicle) ||
      (await tx.dispatch(getVehicleByVin(carrierId, vehicle.vin))) ||
      (await tx.dispatch(saveVehicle(vehicle.clone({ carrierId }))))
    return tx.dispatch(saveDVIR(completeDVIR({ ...working, vehicleId })))
  }
