import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { TripWorkflow } from 'app/models/tripWorkflow/TripWorkflow'
import { TripWorkflowEvent } from 'app/models/tripWorkflow/TripWorkflowEvent'
import { deleteModels, findModels } from './queries'
import { insertModels, saveModel, updateModel } from './records'

/** Returns the driver's current workflows, and those with events that the backend doesn't have. */
export function getTripWorkflowsForUser(userId: number) {
  return findModels(TripWorkflow)
    .join('tripWorkflowUserLink', 'tripWorkflowUserLink.tripWorkflowId=tripWorkflow.id')
    .filter('tripWorkflowUserLink.userId = @userId', [userId])
    .filter(
      `status IN ('ACTIVE', 'ACCEPTED', 'REQUESTED')
      OR localEventHash <> IFNULL(remoteEventHash, '')`,
    )
    .orderBy('shouldStartAt, tripWorkflow.id')
}

/** Finds a workflow even if its other values are damaged, so that a new copy can replace it. */
export function findTripWorkflowByRemoteId(carrierId: number, remoteId: string) {
  return findModels(TripWorkflow)
    .filter('carrierId = @carrierId', [carrierId])
    .filter('remoteId = @remoteId', [remoteId])
    .onlyFields('id', 'localEventHash')
    .oneOrNone()
}

/**
 * Stores a workflow, and links it to those of its drivers who are known on this phone. With the
 * previous version in `stored`, only writes what has changed, because a plan can be long.
 */
export function saveTripWorkflow(
  workflow: TripWorkflow,
  stored?: TripWorkflow,
): StorageOperation<TripWorkflow> {
  assert(workflow.carrierId !== null, 'tripWorkflow.carrierId is required')
  return async tx => {
    const saved = await tx.dispatch(stored ? updateModel(workflow, stored) : saveModel(workflow))
    if (workflow.drivers !== stored?.drivers) await tx.dispatch(linkDrivers(saved))
    return saved
  }
}

/** Returns 1 if the workflow was deleted because this was its last driver, otherwise 0. */
export function unlinkTripWorkflow(userId: number, workflowId: number): StorageOperation<number> {
  return async tx => {
    await tx.executeSql(
      `DELETE FROM tripWorkflowUserLink
      WHERE tripWorkflowId = @tripWorkflowId AND userId = @userId`,
      [workflowId, userId],
    )
    const result = await tx.executeSql(
      `DELETE FROM tripWorkflow WHERE id = @id
      AND NOT EXISTS (SELECT 1 FROM tripWorkflowUserLink WHERE tripWorkflowId = @id)`,
      [workflowId],
    )
    return result.rowsAffected
  }
}

export function getTripWorkflowEvents(workflowId: number) {
  return findModels(TripWorkflowEvent)
    .filter('tripWorkflowId = @workflowId', [workflowId])
    .orderBy('createdAt ASC')
}

/** Returns the number of events. */
export function saveTripWorkflowEvents(events: readonly TripWorkflowEvent[]) {
  for (const { tripWorkflowId } of events) {
    assert(tripWorkflowId !== null, 'tripWorkflowEvent.tripWorkflowId is required')
  }
  return insertModels(events)
}

/** Writes an event to its existing row, because the order of the rows shows what happened first. */
export function changeTripWorkflowEvent(event: TripWorkflowEvent): StorageOperation<void> {
  return async tx => {
    const rows = getTripWorkflowEvents(event.tripWorkflowId!).filter('hash = @hash', [event.hash])
    for (const { id } of await tx.dispatch(rows.onlyFields('id'))) {
      await tx.dispatch(updateModel(event.clone({ id })))
    }
  }
}

export function deleteAllTripWorkflowEvents(workflowId: number) {
  return deleteModels(TripWorkflowEvent).filter('tripWorkflowId = @tripWorkflowId', [workflowId])
}

export function deleteTripWorkflowEventsWithHashes(workflowId: number, hashes: readonly string[]) {
  assert(hashes.length > 0, 'must defined some hashes')
  return deleteAllTripWorkflowEvents(workflowId).filter(
    'hash IN (SELECT value FROM json_each(@hashes))',
    [JSON.stringify(hashes)],
  )
}

function linkDrivers({ id, drivers }: TripWorkflow): StorageOperation<void> {
  const remoteIds = JSON.stringify(drivers.map(driver => driver.remoteId))
  const usersToLink =
    'SELECT id FROM user WHERE remoteId IN (SELECT value FROM json_each(@remoteIds))'
  return async tx => {
    const users = await tx.executeSql(usersToLink, [remoteIds])
    assert(users.rows.length > 0, `cannot save trip workflow=${id} without any user links`)
    await tx.executeSql(
      `DELETE FROM tripWorkflowUserLink
      WHERE tripWorkflowId = @id AND userId NOT IN (${usersToLink})`,
      [id, remoteIds],
    )
    await tx.executeSql(
      `INSERT INTO tripWorkflowUserLink (userId, tripWorkflowId)
      SELECT id, @id FROM (${usersToLink})
      WHERE id NOT IN (SELECT userId FROM tripWorkflowUserLink WHERE tripWorkflowId = @id)`,
      [id, remoteIds],
    )
  }
}
