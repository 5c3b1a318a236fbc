/*
 * Exercises trip updates against a real database through `openTrip`, whose trip begins with the
 * event `E1`. Events named `L` are recorded on this phone and those named `R` or `A` come from
 * another driver. The tests cover merging, sending, failures and what is written. Many of them
 * reload the trip afterward, to prove that the rows lead to the same state as the store.
 */
import { actionType } from 'app/core/store'
import { TripWorkflowEvent } from 'app/models/ModelRegistry'
import { getTripWorkflowEvents } from 'app/services/localStorage/tripWorkflows'
import type { DriverAction } from 'simulation/testing/driverActions'
import { openTrip } from 'simulation/testing/openTrip'
import {
  accept,
  withFuelStop,
  withSwappedRoutes,
  withTaskAfter,
} from 'simulation/testing/tripPlans'
import { expect, test } from 'vitest'
import { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

type Trip = Awaited<ReturnType<typeof openTrip>>

/**
 * The smallest event that can be recorded repeatedly without changing the plan.
 */
const task = (taskId: string): DriverAction => ({ type: 'TASK_COMPLETED', taskId })
const report = task('accident')

/** Creates an event by another driver. */
const makeEvent = (parentHash: string, hash: string, action = report) =>
  new TripWorkflowEvent({
    hash,
    parentHash,
    configVersion: 1,
    createdBy: 'driver-2',
    createdAt: Temporal.Now.instant(),
    ...action,
  })

/** Describes the latest event with its parents, and the unsent events. Merges are numbered. */
function describe(trip: Trip) {
  const { state, localEventHash } = trip.getTrip()
  const events = [...state!.events.values()]
  // Merge events get generated hashes, so they are named by their order in the trip: the first is
  // `M1`.
  const merges = events.filter(event => event.type === 'MERGE_EVENTS').map(event => event.hash)
  const name = (hash: string | null) =>
    merges.includes(hash!) ? `M${merges.indexOf(hash!) + 1}` : hash
  const { parentHash, mergeHash } = state!.events.get(localEventHash!)!
  const unsent = trip.getUnsent().map(event => name(event.hash))
  // `M1 on R1, L2` means that the latest event is the first merge, with `R1` as its parent and
  // `L2` as the event merged into it.
  return [`${name(localEventHash)} on ${name(parentHash)}, ${name(mergeHash)}`, unsent.join(' ')]
}

test('the events of two phones are merged', async () => {
  const trip = await openTrip()
  await trip.record('L1', report)
  await trip.record('L2', report)
  // `R1` and `L1` both follow `E1`, so the history has two branches. The merge takes the backend's
  // event as its parent and stays unsent together with the local ones.
  await trip.merge('R1', [makeEvent('E1', 'R1')])
  expect(describe(trip)).toEqual(['M1 on R1, L2', 'L1 L2 M1'])
  await trip.record('L3', report)
  // `R2` follows `R1`, not `M1`, because the backend hasn't received anything from this phone yet.
  // That requires a second merge.
  await trip.merge('R2', [makeEvent('R1', 'R2')])
  expect(describe(trip)).toEqual(['M2 on R2, L3', 'L1 L2 M1 L3 M2'])

  await trip.reload()
  expect(describe(trip)).toEqual(['M2 on R2, L3', 'L1 L2 M1 L3 M2'])
})

test('sent events are recognized when they come back after a lost response', async () => {
  const trip = await openTrip()
  await trip.record('L1', report)
  await trip.record('L2', report)
  await trip.merge('R1', [makeEvent('E1', 'R1')])
  const sent = trip.getUnsent()
  const [merge] = sent.slice(-1)
  // The backend had stored `L1 L2 M1` and the other driver continued from `M1`. The three events
  // are recognized by their hashes and stop being unsent, which leaves just the new merge.
  await trip.merge('R3', [...sent, makeEvent(merge.hash, 'R3')])
  expect(describe(trip)).toEqual(['M2 on R3, M1', 'M2'])

  const last = trip.getUnsent()
  // The head is now the phone's own latest event, so there is nothing to merge and nothing left to
  // send.
  await trip.merge(last[0].hash, last)
  expect(describe(trip)).toEqual(['M2 on R3, M1', ''])

  await trip.record('L3', report)
  const third = trip.getUnsent()
  await trip.record('L4', report)
  // `L4` was recorded while `L3` was on its way. It already follows the backend's head, so it
  // stays unsent without a merge.
  await trip.merge('L3', third)
  expect(describe(trip)).toEqual(['L4 on L3, null', 'L4'])
  const before = trip.getTrip()
  await trip.merge('L3', third)
  // A repeated answer must return the very same object, because a new one would be dispatched to
  // the store.
  expect(trip.getTrip()).toBe(before)
})

test("a plan that was accepted elsewhere keeps the driver's events and can be driven", async () => {
  const trip = await openTrip()
  await trip.record('L1', report)
  await trip.record('L2', report)
  // The other driver's new plan and the local reports both follow `E1`, and the merge must keep
  // both.
  await trip.merge('A2', [makeEvent('E1', 'A2', accept(withFuelStop))])
  expect(describe(trip)).toEqual(['M1 on A2, L2', 'L1 L2 M1'])
  expect(trip.getTrip().config.findWaypoint('wp-3')).toBeDefined()
  expect(trip.getTrip().progress!.steps).toHaveLength(7)
  // The later `type` replaces the one from `accept`. Rejecting a plan must leave the accepted one
  // with its 7 steps, also after its rows are read again.
  await trip.record('L3', { ...accept(withSwappedRoutes), type: 'CONFIG_REJECTED' })
  await trip.reload()
  expect(trip.getTrip().progress!.steps).toHaveLength(7)
})

test('an ended trip stays active until all its events are sent', async () => {
  const trip = await openTrip()
  await trip.record('L1', { type: 'TRIP_COMPLETED' })
  await trip.reload()
  expect(trip.getTrip()).toMatchObject({ status: 'COMPLETED', localEventHash: 'L1' })
  // The backend now has the completion, so nothing holds the ended trip any longer and the store
  // gets null.
  await trip.dispatch(updateActiveTripWorkflow(updater => updater.updateRemoteEventHash('L1')))
  expect(trip.getTrip()).toBeNull()
  await trip.reload()
  expect(trip.getTrip()).toBeNull()
})

test('a failed update changes nothing, and a failure after the commit reverts nothing', async () => {
  const trip = await openTrip()
  const { dispatch, actionTypes, getTrip } = trip
  const before = getTrip()
  // Empties the shared array in place, so that actions from opening the trip aren't counted.
  actionTypes.length = 0
  // A task that must come after itself can't be put in order.
  const cyclic = makeEvent('E1', 'A2', accept(withTaskAfter('task-7', 'task-7')))
  await expect(trip.merge('A2', [cyclic])).rejects.toThrow('Possible cycle in graph')
  // The trip already has an event with the hash `E1`.
  await expect(trip.record('E1', report)).rejects.toThrow()
  // `E0` isn't the trip's latest event, so nothing may be added behind it.
  const late = updateActiveTripWorkflow(updater => updater.addTripEvent(makeEvent('E0', 'L1')))
  await expect(dispatch(late)).rejects.toThrow('out of order')
  expect(getTrip()).toBe(before)
  expect(actionTypes).toEqual([])

  const result = await dispatch(
    updateActiveTripWorkflow(updater => {
      // Runs after the commit, so its error is logged and neither rejects the dispatch nor stops
      // the next action.
      updater.addSuccessAction(() => {
        throw new Error('no network')
      })
      updater.addSuccessAction({ type: actionType('next') })
      updater.addTripEvent(task('accident'))
      return updater.addTripEvent(task('accident')).parentHash
    }),
  )
  // The second event's parent is the first one, which is the last but one in the trip. This also
  // shows that the update's result reaches the caller.
  expect(result).toBe([...getTrip().state!.events.keys()].at(-2))
  expect(actionTypes).toEqual([
    'tripWorkflow/SET_ACTIVE_WORKFLOW',
    'sync/ADD_SYNC_RESOURCES',
    'next',
  ])
})

test("an event writes its row and the trip's latest hashes, but not the plan", async () => {
  const trip = await openTrip()
  // The trigger fires for any update that names the `config` column, even with an unchanged value,
  // so recording an event fails if it writes the plan.
  await trip.db.executeSql(
    `CREATE TRIGGER long BEFORE UPDATE OF config ON tripWorkflow
    BEGIN SELECT RAISE(ABORT, 'too long'); END`,
  )
  await trip.record('L1', report)
  await trip.reload()
  expect(trip.getTrip().localEventHash).toBe('L1')
})

test('an invalid trip is left out', async () => {
  const trip = await openTrip()
  await trip.saveTrip({ remoteId: 'first' })
  // The plan can be stored, but it can't be turned into steps when the trips are loaded. That must
  // not cost the driver the trips around it.
  await trip.saveTrip({ remoteId: 'cyclic', config: withTaskAfter('task-7', 'task-7') })
  await trip.saveTrip({ remoteId: 'last' })
  await trip.reload()
  const { tripQueue } = trip.getState().tripWorkflow
  expect(tripQueue.map(trip => trip.remoteId)).toEqual(['first', 'last'])
})

test("the unsent events of a default workflow follow the backend's latest event", async () => {
  const trip = await openTrip({ isDefault: true })
  const { db, dispatch, getState, getTrip } = trip
  for (const hash of ['L1', 'L2', 'L3']) await trip.record(hash, report)
  const [first, second] = trip.getUnsent()
  const events = [first, second, makeEvent('L2', 'R1')]
  // `R1` and `L3` both follow `L2`. A default workflow gets no merge event here: `L3` is attached
  // to `R1` instead.
  await dispatch(updateDefaultTripWorkflow(updater => updater.mergeWithRemoteEvents(events, 'R1')))
  expect(getState().tripWorkflow.defaultWorkflow).toBe(getTrip())
  await trip.reload()
  expect(trip.getUnsent()).toMatchObject([{ hash: 'L3', parentHash: 'R1' }])

  await trip.record('L4', report)
  // Once the backend has `L3`, its row is removed, and just `L4` remains stored.
  await dispatch(updateDefaultTripWorkflow(updater => updater.updateRemoteEventHash('L3')))
  const stored = await db.dispatch(getTripWorkflowEvents(getTrip().id!))
  expect(stored).toMatchObject([{ hash: 'L4', parentHash: 'L3' }])
})
