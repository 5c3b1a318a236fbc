/*
 * Checks how trip workflows are linked to the drivers on a phone, which of them a driver gets to
 * see, and how their events are sorted and deleted. The database tests save variants of one
 * `workflow` and compare IDs, which follow the order of saving. They rely on the test database
 * having users for 'driver-1' and 'driver-2', with the IDs 1 and 2.
 */
import { TripWorkflow, TripWorkflowDriver } from 'app/models/tripWorkflow/TripWorkflow'
import { TripWorkflowConfig } from 'app/models/tripWorkflow/TripWorkflowConfig'
import { TripWorkflowEvent } from 'app/models/tripWorkflow/TripWorkflowEvent'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as tripWorkflows from './tripWorkflows'

const drivers = (...remoteIds: string[]) =>
  remoteIds.map(remoteId => new TripWorkflowDriver({ remoteId }))

/**
 * Has no ID, so saving it or a clone creates a new row. No user on the phone matches
 * 'driver-elsewhere'.
 */
const workflow = new TripWorkflow({
  carrierId: 1,
  status: 'ACTIVE',
  drivers: drivers('driver-1', 'driver-2', 'driver-elsewhere'),
  config: new TripWorkflowConfig({ version: 1 }),
})

const makeEvent = (hash: string, hours: number) =>
  new TripWorkflowEvent({
    tripWorkflowId: 1,
    hash,
    configVersion: 1,
    createdAt: Temporal.Instant.fromEpochMilliseconds(hours * 3_600_000),
    createdBy: '',
    type: 'CONFIG_ACCEPTED',
  })

test('a driver has the current workflows and those with events to upload', async () => {
  const db = await openTestDatabase()
  // Finished workflows are only found through their event hashes. Of the clones below, 'a' equals
  // the backend's hash and is left out, while 'b' differs and is found.
  const finished = workflow.clone({ status: 'FINISHED', remoteEventHash: 'a' })
  const workflows = [
    workflow.clone({ remoteId: 'trip-1' }),
    finished,
    finished.clone({ localEventHash: 'a' }),
    finished.clone({ localEventHash: 'b' }),
    workflow.clone({ drivers: drivers('driver-2') }),
    // Finished offline, so the backend has none of its events.
    finished.clone({ localEventHash: 'a', remoteEventHash: null }),
  ]
  await saveAll(
    db,
    workflows.map(each => tripWorkflows.saveTripWorkflow(each)),
  )
  // Workflow 5 is linked to the second driver only. The last case has the right remote ID but
  // another carrier, so it finds nothing.
  const cases = [
    [tripWorkflows.getTripWorkflowsForUser(1), [1, 4, 6]],
    [tripWorkflows.getTripWorkflowsForUser(2), [1, 4, 5, 6]],
    [tripWorkflows.findTripWorkflowByRemoteId(1, 'trip-1'), 1],
    [tripWorkflows.findTripWorkflowByRemoteId(2, 'trip-1'), null],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)
})

test('a workflow is kept as long as one of its drivers is on this phone', async () => {
  const db = await openTestDatabase()
  const saved = await db.dispatch(tripWorkflows.saveTripWorkflow(workflow))
  await db.dispatch(tripWorkflows.saveTripWorkflowEvents([makeEvent('a', 1)]))
  // Saving with fewer drivers also removes links, so user 1 no longer gets the workflow.
  await db.dispatch(tripWorkflows.saveTripWorkflow(saved.clone({ drivers: drivers('driver-2') })))
  expect(await findIds(db, tripWorkflows.getTripWorkflowsForUser(1))).toEqual([])

  // The row is updated before `linkDrivers` looks for users, so this save fails after its first
  // write.
  const nobody = saved.clone({ status: 'REQUESTED', drivers: drivers('driver-elsewhere') })
  await expect(db.dispatch(tripWorkflows.saveTripWorkflow(nobody))).rejects.toThrow(
    'cannot save trip workflow=1 without any user links',
  )
  // Without a previous version to compare with, this writes all stored fields and links both
  // drivers again.
  await db.dispatch(tripWorkflows.saveTripWorkflow(saved))
  expect(await db.dispatch(tripWorkflows.getTripWorkflowsForUser(1))).toEqual([saved])

  // User 2 is still linked after the first call, so only the second one deletes the workflow.
  expect(await db.dispatch(tripWorkflows.unlinkTripWorkflow(1, 1))).toBe(0)
  expect(await db.dispatch(tripWorkflows.unlinkTripWorkflow(2, 1))).toBe(1)
  // `unlinkTripWorkflow` has no statement for events, so they have to disappear together with the
  // row of their workflow.
  expect(await findIds(db, tripWorkflows.getTripWorkflowEvents(1))).toEqual([])
})

test('the events of a workflow are sorted oldest first and deleted by hash', async () => {
  const db = await openTestDatabase()
  await db.dispatch(tripWorkflows.saveTripWorkflow(workflow))
  const events = [makeEvent('a', 2), makeEvent('b', 1), makeEvent('c', 3), makeEvent('d', 4)]
  expect(await db.dispatch(tripWorkflows.saveTripWorkflowEvents(events))).toBe(4)
  // Event 2 was created at hour 1 and event 1 at hour 2, so the order differs from that of the
  // IDs.
  expect(await findIds(db, tripWorkflows.getTripWorkflowEvents(1))).toEqual([2, 1, 3, 4])

  // No event has the hash 'x', so it adds nothing to the count. That leaves 'b' and 'd' for the
  // last call.
  const hashes = ['a', 'c', 'x']
  expect(await db.dispatch(tripWorkflows.deleteTripWorkflowEventsWithHashes(1, hashes))).toBe(2)
  expect(await db.dispatch(tripWorkflows.deleteAllTripWorkflowEvents(1))).toBe(2)
})

test.each([
  [
    'tripWorkflow.carrierId is required',
    () => tripWorkflows.saveTripWorkflow(workflow.clone({ carrierId: null })),
  ],
  [
    'tripWorkflowEvent.tripWorkflowId is required',
    () => tripWorkflows.saveTripWorkflowEvents([makeEvent('a', 1).clone({ tripWorkflowId: null })]),
  ],
  ['must defined some hashes', () => tripWorkflows.deleteTripWorkflowEventsWithHashes(1, [])],
])('an invalid call fails with "%s"', (message, make) => {
  // `make` is called without a database, because the checks throw before an operation is returned.
  expect(make).toThrow(message)
})
