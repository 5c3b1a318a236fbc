import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { DVIR } from 'app/models/vehicleInspection/DVIR'
import { isUnansweredUpload } from 'app/models/vehicleInspection/dvirLists'
import { findModels, type Query } from './queries'
import { deleteModel, getModel, saveInPlace } from './records'

const logger = getLogger('app.services.localStorage.ops')

export function getDVIRById(id: number) {
  return getModel(DVIR, id)
}

/** Finds a report. If it was stored more than once, deletes all copies but the newest. */
export function findDVIRByRemoteId(
  userId: number,
  remoteId: string,
): StorageOperation<DVIR | null> {
  return async tx => {
    const [newest = null, ...copies] = await tx.dispatch(
      findModels(DVIR)
        .filter('userId = @userId', [userId])
        .filter('remoteId = @remoteId', [remoteId])
        .orderBy('version DESC, id ASC'),
    )
    for (const copy of copies) {
      logger.warn(
        `deleting duplicate dvir=${copy.id}, original=${newest?.id}, remoteId=${remoteId}`,
      )
      await tx.dispatch(deleteModel(copy))
    }
    return newest
  }
}

/** Finds the phone's copy of a downloaded report, even if the response to its upload was lost. */
function findCopyOfDVIR(dvir: DVIR): StorageOperation<DVIR | null> {
  return async tx => {
    const known = await tx.dispatch(findDVIRByRemoteId(dvir.userId!, dvir.remoteId!))
    if (known) return known
    const unsent = await tx.dispatch(getNewDVIRs(dvir.userId!))
    return unsent.find(copy => isUnansweredUpload(copy, dvir)) ?? null
  }
}

/** Stores a report from the backend, unless the phone has this version or a newer one. */
export function saveDownloadedDVIR(dvir: DVIR): StorageOperation<DVIR> {
  return async tx => {
    const copy = await tx.dispatch(findCopyOfDVIR(dvir))
    if (copy?.remoteId && (copy.version ?? 0) >= (dvir.version ?? 0)) return copy
    return tx.dispatch(saveDVIR(dvir.clone({ id: copy?.id })))
  }
}

/** Updates the phone's copy of a report from the backend. Without a copy, nothing is stored. */
export function updateCopyOfDVIR(dvir: DVIR): StorageOperation<DVIR> {
  return async tx => {
    const copy = await tx.dispatch(findCopyOfDVIR(dvir))
    if (!copy) return dvir
    return tx.dispatch(saveDownloadedDVIR(dvir.clone({ vehicleId: copy.vehicleId })))
  }
}

/** Stores a report. One from the backend replaces the stored one with the same backend ID. */
export function saveDVIR(dvir: DVIR) {
  const { userId } = dvir
  assert(userId !== null, 'dvir.userId is required')
  assert(dvir.carrierId !== null, 'dvir.carrierId is required')
  assert(dvir.vehicleId !== null, 'dvir.vehicleId is required')
  return saveInPlace(dvir, remoteId => findDVIRByRemoteId(userId, remoteId))
}

/** Returns the newest reports that the driver has signed as the reporting driver, oldest first. */
export function getLastDriverDVIRs(userId: number, count: number) {
  return getNewest(
    findModels(DVIR)
      .filter('userId = @userId', [userId])
      .filter("reportingUserRemoteId = (SELECT ifnull(remoteId, '') FROM user WHERE id = @userId)"),
    count,
  )
}

/** Returns the driver's newest reports of a vehicle, oldest first. */
export function getLastVehicleDVIRs(userId: number, vehicleId: number, count: number) {
  return getNewest(
    findModels(DVIR)
      .filter('userId = @userId', [userId])
      .filter('vehicleId = @vehicleId', [vehicleId]),
    count,
  )
}

/** Returns the reports that the backend doesn't have yet. */
export function getNewDVIRs(userId: number) {
  return findModels(DVIR).filter('userId = @userId', [userId]).filter('remoteId IS NULL')
}

function getNewest(query: Query<DVIR>, count: number): StorageOperation<DVIR[]> {
  return async tx => (await query.orderBy('inspectedAt DESC').limit(count)(tx)).reverse()
}
