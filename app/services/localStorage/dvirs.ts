import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { DVIR } from 'app/models/inspection/DVIR'
import { findModels, type Query } from './queries'
import { deleteModel, getModel, saveInPlace } from './records'

const logger = getLogger('app.services.localStorage.ops')

export function getDVIRById(id: number) {
  return getModel(DVIR, id)
}

/** Deletes the copies of a report that was stored more than once, and fails when they differ. */
export function findDVIRByRemoteId(
  userId: number,
  remoteId: string,
): StorageOperation<DVIR | null> {
  return async tx => {
    const found = await tx.dispatch(
      findModels(DVIR)
        .filter('userId = @userId', [userId])
        .filter('remoteId = @remoteId', [remoteId])
        .orderBy('id ASC'),
    )
    const [original = null, ...copies] = found
    if (!original || copies.length === 0) return original

    for (const dvir of found) {
      logger.warn(
        `found dvir=${dvir.id}, remoteId=${remoteId}, userId=${userId}, vehicleId=${dvir.vehicleId}, payload=${JSON.stringify(dvir)}`,
      )
    }
    assert(
      copies.every(copy => isSameInspection(copy, original)),
      `expected at most one dvir for user=${userId}, remoteId=${remoteId} but found ${found.length}`,
    )
    for (const copy of copies) {
      logger.warn(`deleting duplicate dvir=${copy.id}, original=${original.id}`)
      await tx.dispatch(deleteModel(copy))
    }
    return original
  }
}

/** A report from the back-end takes the place of the one stored under the same back-end id. */
export function saveDVIR(dvir: DVIR) {
  const { userId } = dvir
  assert(userId !== null, 'dvir.userId is required')
  assert(dvir.carrierId !== null, 'dvir.carrierId is required')
  assert(dvir.vehicleId !== null, 'dvir.vehicleId is required')
  return saveInPlace(dvir, remoteId => findDVIRByRemoteId(userId, remoteId))
}

/** The newest reports that the driver signed as the one who reports, oldest first. */
export function getLastDriverDVIRs(userId: number, count: number) {
  return getNewest(
    findModels(DVIR)
      .filter('userId = @userId', [userId])
      .filter('reportingUserRemoteId = (SELECT remoteId FROM user WHERE id = @userId)'),
    count,
  )
}

/** The driver's newest reports of a vehicle, oldest first. */
export function getLastVehicleDVIRs(userId: number, vehicleId: number, count: number) {
  return getNewest(
    findModels(DVIR)
      .filter('userId = @userId', [userId])
      .filter('vehicleId = @vehicleId', [vehicleId]),
    count,
  )
}

/** The reports that the back-end does not know yet. */
export function getNewDVIRs(userId: number) {
  return findModels(DVIR).filter('userId = @userId', [userId]).filter('remoteId IS NULL')
}

function getNewest(query: Query<DVIR>, count: number): StorageOperation<DVIR[]> {
  return async tx => (await query.orderBy('inspectedAt DESC').limit(count)(tx)).reverse()
}

function isSameInspection(a: DVIR, b: DVIR) {
  return (
    a.vehicleId === b.vehicleId &&
    a.carrierId === b.carrierId &&
    a.createdAt.epochMilliseconds === b.createdAt.epochMilliseconds &&
    a.inspectedAt.epochMilliseconds === b.inspectedAt.epochMilliseconds
  )
}
