/*
 * Builds the storage operations for drivers' change requests, which the caller then dispatches. A
 * backend ID is looked up together with the driver, because two drivers can have requests with the
 * same one. Queries are chained, and each further filter narrows the result, so broader queries
 * serve as the base of narrower ones.
 */
import { assert } from 'app/core/assert'
import { ChangeRequest } from 'app/models/log/ChangeRequests'
import { ChangeRequestStatus, ChangeRequestTypes } from 'app/models/log/changeRequestConstants'
import { deleteModels, findModels } from './queries'
import { deleteModel, saveInPlace, updateModel } from './records'

/** Stores a request. One from the backend replaces the stored one with the same backend ID. */
export function saveChangeRequest<T extends ChangeRequest>(request: T) {
  const { userId } = request
  assert(userId !== null, 'changeRequest.userId is required')
  // The lookup is bound to this driver, so a request never replaces another driver's.
  return saveInPlace(request, remoteId => findChangeRequestByRemoteId(userId, remoteId))
}

export function updateChangeRequest<T extends ChangeRequest>(request: T) {
  return updateModel(request)
}

export function deleteChangeRequest(request: ChangeRequest) {
  return deleteModel(request)
}

export function deleteAllChangeRequests(userId: number) {
  return deleteModels(ChangeRequest).filter('userId = @userId', [userId])
}

/** Deletes the driver's requests that have these IDs on the backend. */
export function deleteChangeRequests(userId: number, remoteIds: readonly (string | null)[]) {
  // The list is passed as one JSON parameter, whatever its length. Nulls in it match nothing,
  // because `IN` doesn't treat two nulls as equal.
  return deleteAllChangeRequests(userId).filter(
    'remoteId IN (SELECT value FROM json_each(@remoteIds))',
    [JSON.stringify(remoteIds)],
  )
}

export function getChangeRequestById(id: number) {
  return findModels(ChangeRequest).filter('id = @id', [id]).one()
}

export function findChangeRequestByRemoteId(userId: number, remoteId: string) {
  return findModels(ChangeRequest)
    .filter('userId = @userId', [userId])
    .filter('remoteId = @remoteId', [remoteId])
    .oneOrNone()
}

/**
 * Dates without requests are ignored, and an empty list gives an empty result.
 */
export function getChangeRequestsAtDates(userId: number, dates: readonly string[]) {
  return findModels(ChangeRequest)
    .filter('userId = @userId', [userId])
    .filter('date IN (SELECT value FROM json_each(@dates))', [JSON.stringify(dates)])
    .orderBy('date ASC')
}

/** Returns unanswered requests. With `excludeLocal`, leaves out those that this phone created. */
export function getPendingChangeRequests(userId: number, excludeLocal = true) {
  // Both statuses are in one filter, because separate filters must all hold and no request has two
  // statuses.
  const query = findModels(ChangeRequest)
    .filter('userId = @userId', [userId])
    .filter('status = @locallyOpened OR status = @pending', [
      ChangeRequestStatus.LOCALLY_OPENED,
      ChangeRequestStatus.PENDING,
    ])
    .orderBy('date ASC')
  return excludeLocal
    ? query.filter('type <> @localType', [ChangeRequestTypes.ASSIGN_LOCAL_ELD_EVENTS])
    : query
}
