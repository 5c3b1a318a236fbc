import { getRegisteredVehicle } from 'app/actions/vehicle'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { DVIR } from 'app/models/ModelRegistry'
import { DVIRVehicle } from 'app/models/vehicleInspection/DVIRParts'
import { getAccessToken } from 'app/reducers/user'
import { findDVIRByRemoteId, getDVIRById } from 'app/services/localStorage/dvirs'
import { saveModel } from 'app/services/localStorage/records'
import type { ActionContext, AsyncAction } from 'app/types'

const logger = getLogger('app.actions.vehicleInspection')

/**
 * Uploads a stored report, unless the backend already has it. Returns the report as it is stored
 * afterward.
 */
export const uploadDVIR =
  (id: number): AsyncAction<DVIR> =>
  async context => {
    const { backend, db, getState } = context
    const dvir = await db.dispatch(getDVIRById(id))
    assert(dvir, `dvir=${id} is gone`)
    if (dvir.remoteId) return dvir
    const vehicle = await describeVehicle(dvir, context)
    const form = dvir.clone({ vehicle }).toBackendCreate()
    try {
      const { id: remoteId, version } = await backend.createDVIR(getAccessToken(getState()), form)
      return await db.dispatch(async tx => {
        const latest = (await tx.dispatch(getDVIRById(id))) ?? dvir
        // A download may have updated the report in the meantime.
        return latest.remoteId
          ? latest
          : tx.dispatch(saveModel(latest.clone({ remoteId, version })))
      })
    } catch (error) {
      if (!BackendError.matchesCode(error, BackendError.NodeAlreadyExists)) throw error
      const [{ node }] = (error as BackendError).errors as [{ node: string }]
      logger.info(`caught stale dvir upload, downloading latest version of dvir=${node}`)
      const latest = await fetchDVIR(node, dvir, context)
      return db.dispatch(async tx => {
        const stored = await tx.dispatch(getDVIRById(id))
        if (!stored?.remoteId) await tx.dispatch(saveModel(latest))
        return (await tx.dispatch(findDVIRByRemoteId(dvir.userId!, node))) ?? latest
      })
    }
  }

/** Downloads the backend's copy of a report, which replaces the one on the phone. */
export async function fetchDVIR(
  remoteId: string,
  { id, userId, carrierId, vehicleId }: DVIR,
  { backend, getState }: ActionContext,
) {
  const data = await backend.getDVIR(getAccessToken(getState()), remoteId)
  return DVIR.fromBackend(data).clone({ id, userId, carrierId, vehicleId })
}

/**
 * Returns the truck as the backend knows it. The truck may have been unknown there at the time of
 * the inspection.
 */
async function describeVehicle(
  { vehicle, vehicleId }: DVIR,
  { dispatch }: ActionContext,
): Promise<DVIRVehicle> {
  if (vehicle.remoteId && vehicle.version !== null) return vehicle
  const registered = await dispatch(getRegisteredVehicle(vehicleId!))
  return DVIRVehicle.fromVehicle(registered, vehicle.odometer)
}
