/*
 * Runs a simulated phone against a simulated backend and checks that trips, plans and task events
 * agree on both sides after refusals, lost responses, restarts and damaged rows. A test dispatches
 * a trip as the office, syncs it into the phone's queue, starts it, and records events that a
 * later sync uploads. The office's side is played through `office` or by saving rows straight into
 * `server.db`. Faults are installed on the server and last until their stop function is called, so
 * its place among the syncs decides which requests fail. Trips have a local `id` and a backend
 * `remoteId`, which must not be mixed up.
 */
import { END_CONNECT } from 'app/actions/device/types'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync, needsSync } from 'app/actions/sync'
import {
  autoArriveAtDestination,
  completeTask,
  completeTripConfigTask,
  endTrip,
  startTrip,
} from 'app/actions/tripWorkflow'
import { updateQueueFromBackend } from 'app/actions/tripWorkflow/updateQueueFromBackend'
import { loadVehicle } from 'app/actions/vehicle'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { createResponse } from 'app/models/forms/ActiveForm'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { SyncResources } from 'app/models/syncResources'
import { buildInspectionResponses } from 'app/models/tripWorkflow/taskResponses'
import { demoDriver } from 'simulation/backend/seed'
import type { TripRow } from 'simulation/backend/tables'
import { copyDataFolder } from 'simulation/testing/application'
import { changeRows } from 'simulation/testing/damage'
import { corruptResponse, hang, loseResponse, refuse } from 'simulation/testing/faults'
import { startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { fileReceipt } from 'simulation/testing/papers'
import { revisePlan, withTaskAfter } from 'simulation/testing/tripPlans'
import { expect, test } from 'vitest'

/**
 * A trip from `startOnTrip` contains everything a phone has, so it can be passed wherever a
 * `Phone` is expected.
 */
type Phone = Awaited<ReturnType<typeof startPhoneOf>>
type Server = Awaited<ReturnType<typeof startLoggedInPhone>>['server']

/**
 * Names every resource, so the result doesn't depend on which ones are marked as needing a sync.
 * The promise rejects when the connection fails, but resolves when the backend merely refuses trip
 * events, so tests with refusals can simply await it.
 */
const sync = ({ dispatch }: Phone) => dispatch(forceSync(Object.values(SyncResources)))
const getTrips = ({ getState }: Phone) => getState().tripWorkflow
const getQueueIds = (phone: Phone) => getTrips(phone).tripQueue.map(trip => trip.remoteId)
/**
 * `startTrip` takes the local id, not the `remoteId` that the backend uses. The queue must hold a
 * trip: with an empty one this throws at once instead of returning a promise that rejects.
 */
const startFirst = (phone: Phone) => phone.dispatch(startTrip(getTrips(phone).tripQueue[0].id!))
/**
 * Counts the notes about an ended trip. The tests expect one when the trip ends from outside, and
 * none when the driver ended it.
 */
const countEndNotes = ({ getState }: Phone) =>
  getState().notifications.toastNotifications.filter(({ type }) => type === 'tripEnded').length
/**
 * Records an event without a form. The task can be completed repeatedly, and each call adds one
 * `TASK_COMPLETED` event, which makes lost or doubled events countable.
 */
const report = ({ dispatch }: Phone) => dispatch(completeTask('accident', null))

/**
 * Differs from the demo driver in the email alone, which is also how a trip names its co-driver.
 */
const coDriver = { ...demoDriver, email: 'codriver@korvanta.example' }

/** Starts a phone whose driver is on a trip with a co-driver. */
async function startOnTrip() {
  const phone = await startLoggedInPhone()
  const { driver, office, server } = phone
  // The order matters: the trip must exist before the sync that puts it into the queue, and
  // `startFirst` takes it from there.
  const { id } = await office.dispatchTrip({ ...driver, codriver_email: coDriver.email })
  await sync(phone)
  await startFirst(phone)
  // `getRow` looks the row up on every call, because tests replace rows with `save` and a row kept
  // from earlier could be out of date.
  return { ...phone, id, getRow: () => server.db.trips.get(id)! }
}

type Trip = Awaited<ReturnType<typeof startOnTrip>>

/**
 * Starts a second phone on the same server, with no data folder from the first. The co-driver
 * doesn't start the trip: after this sync it must already be the active one.
 */
async function startCoDriver({ server }: Trip) {
  const phone = await startPhoneOf(server)
  await phone.dispatch(login(coDriver))
  await phone.dispatch(markUserAsLoggedIn())
  await sync(phone)
  return phone
}

/**
 * Checks that the phone and the backend have the same events, each once, and that nothing is left
 * to upload.
 */
function expectSameEvents(phone: Phone, { getRow }: Trip, reports: number) {
  const { activeWorkflow } = getTrips(phone)
  const { events, head_event_hash: head } = getRow()
  const hashes = events.map(event => event.hash)
  // The order of events is left out of the comparison. The keys on the phone are unique, so a hash
  // that the backend stored twice makes its list longer and the check fails.
  expect(hashes.toSorted()).toEqual([...activeWorkflow!.state!.events.keys()].sort())
  // Finds events that were uploaded again under a new hash, which the comparison above would
  // accept if both sides had them. Events of other types, such as the trip start, don't count
  // toward `reports`.
  expect(events.filter(event => event.type === 'TASK_COMPLETED')).toHaveLength(reports)
  // If the local and the remote hash both equal the backend's head, the phone has no event that
  // the backend lacks.
  expect(activeWorkflow).toMatchObject({ localEventHash: head, remoteEventHash: head })
}

/**
 * The faults select requests by a piece of text. This one stands for the upload of events; other
 * tests use a queried field or the id of a trip.
 */
const SAVE = 'save_trip_workflow_events'

/**
 * The callback runs when a matching request arrives, and `true` refuses it. It removes the fault
 * first, so the phone's next attempt gets through.
 */
function refuseOnce(server: Server) {
  const stopFault = refuse(server, SAVE, 'StaleOperation', () => {
    stopFault()
    return true
  })
}

test('invalid trips are left out, and the others are synced with the log', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, folder, getState, office, server } = phone
  const ids: string[] = []
  for (let i = 0; i < 3; i++) ids.push((await office.dispatchTrip(driver)).id)
  // Takes the drivers from the last of the three trips, which makes it invalid. This fault stays
  // for the whole test, so the expected queue has at most the first two.
  corruptResponse(server, 'pending_trip_workflows', ({ viewer }) => {
    viewer.pending_trip_workflows.nodes.at(-1).drivers = []
  })
  // This entry is waiting when the invalid trip arrives, and shows that one bad trip doesn't keep
  // the log from being uploaded.
  await dispatch(setCurrentDutyStatus(4, true, 'still there', 'Depot'))
  await sync(phone)
  const others = ids.slice(0, 2)
  expect(getQueueIds(phone)).toEqual(others)
  expect(JSON.stringify(server.db.getLogBook(getState().user!.remoteId!))).toContain('still there')

  const { tripQueue } = getTrips(phone)
  await sync(phone)
  // Compares identity, not content: a sync that brings nothing new must keep the same queue
  // object.
  expect(getTrips(phone).tripQueue).toBe(tripQueue)
  // Now a trip that the phone already has becomes unreadable. Unlike a new invalid trip, it must
  // stay in the queue.
  const stopFault = corruptResponse(server, 'pending_trip_workflows', ({ viewer }) => {
    viewer.pending_trip_workflows.nodes[0].active_config.payload = null
  })
  await sync(phone)
  stopFault()
  expect(getQueueIds(phone)).toEqual(others)

  await phone.end()
  const restarted = await startPhoneOf(server, folder)
  // Checked before any sync, so these trips come from the data folder.
  expect(getQueueIds(restarted)).toEqual(others)
  await office.cancelTrip({ id: ids[0] })
  await sync(restarted)
  expect(getQueueIds(restarted)).toEqual([ids[1]])
})

test.each([
  ['task task-7 cannot wait for task task-10', withTaskAfter('task-7', 'task-10')],
  ['task task-7 cannot wait for task task-7', withTaskAfter('task-7', 'task-7')],
  ['nothing is known of waypoint wp-2', revisePlan({ waypoints: [] })],
])('a trip whose plan has a fault arrives with all its tasks: %s', async (fault, plan) => {
  const phone = await startLoggedInPhone()
  const { driver, lines, office } = phone
  // The fault is in the plan that the trip is dispatched with. Such a trip can still be started,
  // whereas a faulty change to a running trip is rejected, as a later test shows.
  const { id } = await office.dispatchTrip({ ...driver, payload: Model.serialize(plan) })
  await sync(phone)
  await startFirst(phone)
  const { steps } = getTrips(phone).activeWorkflow!.progress!
  // One list for each step, with empty lists for steps without tasks. `task-7` keeps its place in
  // the last step although the task or waypoint it refers to is unusable.
  const tasks = [['task-1', 'task-2'], [], ['task-4', 'task-5'], [], ['task-7']]
  expect(steps.map(step => step.taskIds)).toEqual(tasks)
  expect(lines.join('\n')).toContain(`workflow=${id}: ${fault}`)
})

// Each case disturbs the upload of the first report and returns the phone to continue with, which
// is a new one after the power loss.
test.each<[string, (trip: Trip) => Promise<Phone>]>([
  [
    'are refused as stale',
    async trip => {
      refuseOnce(trip.server)
      return trip
    },
  ],
  [
    'arrive while the response gets lost',
    async trip => {
      const stopFault = loseResponse(trip.server, SAVE)
      // The events have reached the backend, but the phone can't know that and still counts them
      // as unsent.
      await expect(sync(trip)).rejects.toMatchObject({ code: 'ConnectionFailed' })
      stopFault()
      return trip
    },
  ],
  [
    'arrive just before the phone loses its power',
    async trip => {
      const stopFault = loseResponse(trip.server, SAVE)
      await expect(sync(trip)).rejects.toThrow()
      // The copy is made before `end`, so it lacks whatever an orderly shutdown might still write.
      const copy = copyDataFolder(trip.folder)
      await trip.end()
      stopFault()
      return startPhoneOf(trip.server, copy)
    },
  ],
])('events that %s are not duplicated', async (_, disturb) => {
  const trip = await startOnTrip()
  await report(trip)
  const phone = await disturb(trip)
  await report(phone)
  await sync(phone)
  // One report was made before the disturbance and one after it. A second upload of the first
  // would make three.
  expectSameEvents(phone, trip, 2)
})

test.each([
  ['the upload of a receipt', 'create_document'],
  ['the download of a truck', '$vehicle_id: ID!'],
])('a trip starts while %s is in progress, which then finishes', async (_, field) => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office, server } = phone
  await office.dispatchTrip(driver)
  const [truck] = server.db.vehicles.all()
  await dispatch(loadVehicle(truck.vin, true))
  await sync(phone)
  await dispatch(fileReceipt('Topeka'))
  // Changes the truck on the backend after the phone has loaded it, so that the run below has a
  // truck to download besides the receipt to upload.
  server.db.vehicles.save({ ...truck, power_unit_number: 'PL-900', version: 7 })
  dispatch(needsSync([SyncResources.DOWNLOAD_VEHICLES]))
  const { hangs, stopFault } = hang(server, field)
  const run = dispatch(forceSync())
  // Waits until the request is stuck, not for `run`, which can't finish before `stopFault` is
  // called.
  await hangs
  await startFirst(phone)
  expect(getTrips(phone).activeWorkflow?.status).toBe('ACTIVE')
  stopFault()
  await run
  // Picks up whatever the interrupted run has left, so that both the receipt and the truck can be
  // checked in either case.
  await dispatch(forceSync())
  expect(server.db.documents.all()).toHaveLength(1)
  expect(getState().vehicle).toMatchObject({ cmvPowerUnitNumber: 'PL-900' })
})

test('the first trip arrives even if it was requested before the carrier used trips', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, office } = phone
  await office.dispatchTrip(driver)
  const { DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS } = SyncResources
  // Trips are requested before the profile on purpose. The last `forceSync` names no resources, so
  // the trip arrives only if trips have been marked for another sync by then.
  await dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
  await dispatch(forceSync())
  expect(getTrips(phone).tripQueue).toHaveLength(1)
})

test('a trip start whose response gets lost happens once', async () => {
  const phone = await startLoggedInPhone()
  const { driver, office, server } = phone
  const { id } = await office.dispatchTrip(driver)
  await sync(phone)
  const stopFault = loseResponse(server, SAVE)
  // The backend has stored the start, but the phone doesn't show the trip as active without a
  // confirmation.
  await expect(startFirst(phone)).rejects.toMatchObject({ code: 'ConnectionFailed' })
  expect(getTrips(phone).activeWorkflow).toBeNull()
  stopFault()
  await startFirst(phone)
  await report(phone)
  await sync(phone)
  const { events } = server.db.trips.get(id)!
  // The second attempt must recognize the start that was already stored. Otherwise `TRIP_STARTED`
  // would be listed twice, or the report would not fit behind it.
  expect(events.map(({ type }) => type)).toEqual(['TRIP_STARTED', 'TASK_COMPLETED'])
  expect(getTrips(phone)).toMatchObject({ activeWorkflow: { status: 'ACTIVE' }, tripQueue: [] })
})

/** Leaves requests for the driver's trips unanswered. Resolves when the first one arrives. */
const fallSilent = (server: Server) => hang(server, 'pending_trip_workflows').hangs

test.each([
  ['from the first request on', fallSilent],
  [
    'after it was refused as stale',
    (server: Server) =>
      new Promise<void>(resolve => {
        // The silence is set up before the refusal is answered, so it catches the request for
        // trips that follows. Resolving with another promise makes the outer one wait until that
        // request has arrived.
        refuse(server, SAVE, 'StaleOperation', () => {
          resolve(fallSilent(server))
          return true
        })
      }),
  ],
])('the driver can cancel a trip start that gets no response %s', async (_, waitForSilence) => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office, server } = phone
  const { id } = await office.dispatchTrip(driver)
  await sync(phone)
  // Must be installed before the start, or the request could be answered before the fault exists.
  const silence = waitForSilence(server)
  // Not awaited here, because the start stays pending until the driver cancels it.
  const start = startFirst(phone)
  await silence
  dispatch(getState().busy.cancellation!.action)
  // A canceled start resolves instead of rejecting, and leaves neither a busy screen nor an event
  // on the backend.
  await start
  expect(getState().busy.isBusy).toBe(false)
  expect(server.db.trips.get(id)!.events).toEqual([])
})

test('events from two drivers on one trip are merged', async () => {
  const trip = await startOnTrip()
  const other = await startCoDriver(trip)
  expectSameEvents(other, trip, 0)
  // Both phones record events before either uploads, so their events branch off from the same
  // head. These are two reports from the driver and three from the co-driver; with the one below,
  // the total is six.
  for (const phone of [trip, other, other, trip, other]) await report(phone)
  await sync(trip)
  await report(other)
  await sync(other)
  // The first phone syncs again to get the co-driver's events, which were uploaded after its own.
  await sync(trip)
  expectSameEvents(trip, trip, 6)
  expectSameEvents(other, trip, 6)
})

// The number is the total of reports: those made in the disturbance plus the one that follows it.
test.each<[string, number, (trip: Trip) => Promise<unknown>]>([
  ['after earlier events', 2, report],
  ['even if that is refused as stale at first', 1, async ({ server }) => refuseOnce(server)],
  [
    'even if a response gets lost',
    2,
    async trip => {
      const stopFault = loseResponse(trip.server, SAVE)
      await expect(sync(trip)).rejects.toThrow()
      stopFault()
      await report(trip)
    },
  ],
  [
    'while the driver continues',
    2,
    async trip => {
      const { hangs, stopFault } = hang(trip.server, SAVE)
      const end = sync(trip)
      // The upload is under way when the driver reports again, so this event is recorded after the
      // request was sent and has to be placed behind the events that it carried.
      await hangs
      await report(trip)
      stopFault()
      await end
    },
  ],
])('a plan is accepted once, %s', async (_, reports, disturb) => {
  const trip = await startOnTrip()
  const { getRow, id, office } = trip
  await office.changeTrip({ id })
  await disturb(trip)
  await report(trip)
  await sync(trip)
  expect(getRow()).toMatchObject({ requested_config: null, active_config: { version: 2 } })
  const { events } = getRow()
  // Counts acceptances and rejections together, so a plan that was answered twice, in whatever
  // way, fails here.
  expect(events.filter(event => event.type.startsWith('CONFIG_'))).toHaveLength(1)
  expect(getTrips(trip).activeWorkflow!.progress!.steps).toHaveLength(7)
  expectSameEvents(trip, trip, reports)
})

test('a plan that changed before the start applies from the start on', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, office } = phone
  const { id } = await office.dispatchTrip(driver)
  // The change is requested before the phone first sees the trip. The start must lead to version 2
  // without the driver having worked with version 1.
  await office.changeTrip({ id })
  await sync(phone)
  await startFirst(phone)
  await dispatch(forceSync())
  expect(getTrips(phone).activeWorkflow!.config.version).toBe(2)
})

test.each([
  [
    Model.serialize(withTaskAfter('task-7', 'task-10')),
    'task task-7 has non-existant dependant task task-10',
  ],
  [{ waypoints: [{ id: 'wp-1', min_arrival_at: 'soon' }] }, 'Cannot parse: soon'],
])('an invalid plan is rejected with the reason', async (payload, reason) => {
  const trip = await startOnTrip()
  const { getRow, id, office } = trip
  await office.changeTrip({ id, payload })
  await sync(trip)
  // A rejection also clears the request, so the same plan isn't answered again, and version 1
  // stays in force.
  expect(getRow()).toMatchObject({ requested_config: null, active_config: { version: 1 } })
  expect(getRow().events.at(-1)).toMatchObject({
    type: 'CONFIG_REJECTED',
    properties: { reason: `[system-message] ${reason}` },
  })
  // Zero, because the rejection is not a completed task. The comparison of hashes still covers it.
  expectSameEvents(trip, trip, 0)
})

test("a trip that is no longer the driver's makes room for the next, and comes back complete", async () => {
  const trip = await startOnTrip()
  const { driver, getRow, id, office, server } = trip
  const { driver_ids } = getRow()
  await report(trip)
  // Withdraws the trip while a report is still unsent.
  server.db.trips.save({ ...getRow(), driver_ids: [] })
  const next = await office.dispatchTrip(driver)
  await sync(trip)
  expect(getTrips(trip)).toMatchObject({ activeWorkflow: null, tripQueue: [{ remoteId: next.id }] })

  // Reads the row again and puts back the drivers alone, so events that were saved in the meantime
  // are kept. The report must then be present exactly once on both sides.
  server.db.trips.save({ ...getRow(), driver_ids })
  await sync(trip)
  expect(getTrips(trip).activeWorkflow).toMatchObject({ remoteId: id })
  expectSameEvents(trip, trip, 1)
})

test.each<[string, Partial<TripRow>, string]>([
  ['is canceled', { status: 'CANCELED' }, 'ValidationError'],
  ['the co-driver has ended', { status: 'COMPLETED' }, 'ValidationError'],
  ['takes nothing new after its end', { status: 'COMPLETED' }, 'StaleOperation'],
  ['only another driver may see', { driver_ids: [] }, 'InsufficientPermissions'],
  ['has continued with another driver', { driver_ids: [] }, 'StaleOperation'],
])(
  'a trip that %s makes room for the next, and returns its unsent forms',
  async (_, values, code) => {
    const trip = await startOnTrip()
    const { dispatch, driver, getRow, getState, id, office, server } = trip
    // Refuses whatever mentions the trip, while its row still lists the driver. That alone must
    // not close the trip; it just keeps the form below unsent.
    const stopFault = refuse(server, id, 'InsufficientPermissions')
    const responses = { weight: createResponse('int', 38400) }
    await dispatch(completeTask('report-weight', { name: null, responses }))
    await sync(trip)
    expect(getTrips(trip).activeWorkflow).toMatchObject({ remoteId: id })
    stopFault()

    // An empty list is truthy, so this applies to the two cases that take the driver off the trip.
    // There, requests that mention the trip are refused as well as the upload.
    if (values.driver_ids) refuse(server, id, 'InsufficientPermissions')
    refuse(server, SAVE, code)
    server.db.trips.save({ ...getRow(), ...values })
    const next = await office.dispatchTrip(driver)
    await sync(trip)
    expect(getTrips(trip)).toMatchObject({
      activeWorkflow: null,
      tripQueue: [{ remoteId: next.id }],
    })
    // The form can't be uploaded any more, so its answers go back to the driver as an unsent
    // message, which starts with the title of the task.
    expect(getState().messages.unsentMessages).toMatchObject([
      { text: 'Report Weight\nweight: 38400' },
    ])
    // The driver is notified, because the guidance has ended, perhaps while driving.
    expect(countEndNotes(trip)).toBe(1)
  },
)

test.each([
  ['only another driver may see it', 'InsufficientPermissions'],
  ['the office has deleted it', 'NodeNotFound'],
])('a waiting trip disappears if %s', async (_, code) => {
  const phone = await startLoggedInPhone()
  const { driver, office, server } = phone
  const { id } = await office.dispatchTrip(driver)
  await sync(phone)
  refuse(server, id, code)
  // Without drivers, the trip is no longer among those that are sent to this phone. The row itself
  // remains in both cases; deletion is simulated by the error code.
  server.db.trips.save({ ...server.db.trips.get(id)!, driver_ids: [] })
  const next = await office.dispatchTrip(driver)
  await sync(phone)
  expect(getQueueIds(phone)).toEqual([next.id])
})

test('refused events of an ended trip are kept until the office cancels the trip', async () => {
  const trip = await startOnTrip()
  const { dispatch, driver, id, office, server } = trip
  // Stays in force to the end of the test, so the trip closes without its events ever being
  // accepted.
  refuse(server, SAVE, 'InvalidRequest')
  await dispatch(endTrip())
  await office.dispatchTrip(driver)
  await sync(trip)
  const ended = { remoteId: id, status: 'COMPLETED', hasUnsentEvents: true }
  expect(getTrips(trip).activeWorkflow).toMatchObject(ended)
  // The ended trip still holds unsent events, so the next one can't start yet, and the message
  // tells the driver what to ask of the office.
  await expect(startFirst(trip)).rejects.toThrow('ask them to cancel it')
  await office.cancelTrip({ id })
  // The office has canceled the trip, but the phone can't find that out while this query fails. It
  // must keep the events rather than assume a cancellation.
  const stopFault = refuse(server, 'requested_config', 'InternalError')
  await sync(trip)
  expect(getTrips(trip).activeWorkflow).toMatchObject(ended)
  stopFault()
  await sync(trip)
  expect(getTrips(trip).activeWorkflow).toBeNull()
  expect(countEndNotes(trip)).toBe(0)
})

// Three reports are made, of which the first is uploaded. In the first three cases all of them
// must survive. With the events numbered from the start, 1 is the trip start and 3 is the second
// report, which the backend doesn't have yet: it is lost, but the third report must still arrive.
test.each([
  ["UPDATE tripWorkflow SET config = '{'", 3],
  ['UPDATE tripWorkflow SET localEventHash = NULL', 3],
  ["UPDATE tripWorkflowEvent SET properties = '{' WHERE type = 'TRIP_STARTED'", 3],
  ["UPDATE tripWorkflowEvent SET properties = '{' WHERE id = 3", 2],
])('the readable part of a damaged trip reaches the backend: %s', async (sql, reports) => {
  const trip = await startOnTrip()
  await report(trip)
  await sync(trip)
  await report(trip)
  await report(trip)
  // The phone is shut down before its rows are changed, so the damage is met when the data is
  // loaded.
  await trip.end()
  await changeRows(trip.folder, sql)
  const phone = await startPhoneOf(trip.server, trip.folder)
  await sync(phone)
  await sync(phone)
  expectSameEvents(phone, trip, reports)
})

test('a form that no longer fits a damaged trip is returned to the driver', async () => {
  const trip = await startOnTrip()
  const { dispatch, folder, server } = trip
  dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'eld-1' }), success: true })
  dispatch({ type: SET_VEHICLE, vehicle: new Vehicle({ remoteId: 'truck-1' }) })
  for (const task of ['task-1', 'task-2']) await dispatch(completeTask(task))
  await dispatch(autoArriveAtDestination())
  const responses = { weight: createResponse('int', 38400) }
  await dispatch(completeTask('task-4', { name: 'Loading', responses }))
  await trip.end()
  // `task-4` belongs to the step after the route, so without this event its form has no place in
  // the trip. Nothing was synced since the start, so the backend can't supply the event either.
  await changeRows(folder, "DELETE FROM tripWorkflowEvent WHERE type = 'ROUTE_COMPLETED'")
  const phone = await startPhoneOf(server, folder)
  await sync(phone)
  expect(phone.getState().messages.unsentMessages).toMatchObject([
    { text: 'Finished Loading\nWeight: 38400', sendStatus: 'stranded' },
  ])
})

test('a form that arrived without a response is not returned when its trip is canceled', async () => {
  const trip = await startOnTrip()
  const { dispatch, getState, id, office, server } = trip
  const upload = () => dispatch(forceSync([SyncResources.UPLOAD_TRIP_WORKFLOW_EVENTS]))
  // Hides the helper of the same name in this test and sends a weight, so that the two forms can
  // be told apart.
  const report = (weight: number) =>
    dispatch(
      completeTask('report-weight', {
        name: null,
        responses: { weight: createResponse('int', weight) },
      }),
    )
  const stopFault = loseResponse(server, SAVE)
  await report(38400)
  // The form with 38400 is stored by the backend although the phone sees a failure.
  await expect(upload()).rejects.toThrow()
  stopFault()
  await report(41200)
  await office.cancelTrip({ id })
  refuse(server, SAVE, 'ValidationError')
  await upload()
  expect(getTrips(trip).activeWorkflow).toBeNull()
  // The phone must find out that the first form arrived, even though its latest upload is refused.
  // Returning both would ask the driver to deal with 38400 a second time.
  expect(getState().messages.unsentMessages).toMatchObject([
    { text: 'Report Weight\nweight: 41200' },
  ])
})

test('answers that are also in the log or an inspection are not returned with a canceled trip', async () => {
  const trip = await startOnTrip()
  const { dispatch, getState, id, office, server } = trip
  // Keeps both forms below unsent, so they would be returned if their answers weren't recorded
  // elsewhere too.
  refuse(server, SAVE, 'ValidationError')
  await dispatch(completeTripConfigTask('task-1', { name: null, responses: {} }))
  const responses = buildInspectionResponses(Temporal.Now.instant(), false)
  await dispatch(completeTask('task-2', { name: 'Trip Inspection', responses }))
  await office.cancelTrip({ id })
  await sync(trip)
  expect(getTrips(trip).activeWorkflow).toBeNull()
  expect(getState().messages.unsentMessages).toEqual([])
})

test('a form of a canceled trip is not returned to another driver on the same phone', async () => {
  const trip = await startOnTrip()
  const { dispatch, getState, id, office, server } = trip
  // Changes the driver within the same running app, so `trip` and its store stay usable, and data
  // of the previous driver is still on the phone.
  const changeDriver = async (driver: typeof demoDriver) => {
    await dispatch(markUserAsLoggedOut())
    await dispatch(login(driver))
    await dispatch(markUserAsLoggedIn())
    await sync(trip)
  }
  const getReturned = () => getState().messages.unsentMessages.map(({ text }) => text)
  refuse(server, SAVE, 'ValidationError')
  const responses = { weight: createResponse('int', 38400) }
  await dispatch(completeTask('report-weight', { name: 'Weight', responses }))
  await changeDriver(coDriver)
  await office.cancelTrip({ id })
  await sync(trip)
  // The co-driver sees the trip close but gets no form, as it was filled in by someone else. It is
  // held back until its own driver logs in again.
  expect([getTrips(trip).activeWorkflow, getReturned()]).toEqual([null, []])
  await changeDriver(demoDriver)
  expect(getReturned()).toEqual(['Report Weight\nweight: 38400'])
})

test('a trip that was started elsewhere opens as soon as the previous one is uploaded', async () => {
  const trip = await startOnTrip()
  const { dispatch, driver, folder, getRow, office, server } = trip
  const active = getTrips(trip).activeWorkflow!
  const next = await office.dispatchTrip({ ...driver, codriver_email: coDriver.email })
  await sync(trip)
  // Keeps the end of the trip from being uploaded, so the phone restarts with an ended trip that
  // still has unsent events.
  const stopFault = refuse(server, SAVE, 'InternalError')
  await dispatch(endTrip())
  await sync(trip)
  stopFault()
  // The list may have been requested before the trip was started.
  await dispatch(updateQueueFromBackend([active.clone({ id: null, status: 'ACCEPTED' })]))
  await trip.end()
  const phone = await startPhoneOf(server, folder)
  // The same local id and status show that the outdated list neither replaced the ended trip nor
  // reopened it.
  expect(getTrips(phone).activeWorkflow).toMatchObject({ id: active.id, status: 'COMPLETED' })
  server.db.trips.save({ ...server.db.trips.get(next.id)!, status: 'ACTIVE' })
  // Names the upload alone, not the download of trips. The next trip must open as a consequence of
  // the finished upload.
  await phone.dispatch(forceSync([SyncResources.UPLOAD_TRIP_WORKFLOW_EVENTS]))
  expect(getRow()).toMatchObject({ status: 'COMPLETED' })
  expect(getTrips(phone).activeWorkflow).toMatchObject({ remoteId: next.id })
})

test('the current trip stays, whichever trip the backend calls active', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, office, server } = phone
  const other = await office.dispatchTrip(driver)
  const { id } = await office.dispatchTrip(driver)
  await sync(phone)
  // Picks the second trip by its `remoteId`, so the phone's choice differs from the trip that the
  // backend calls active below.
  await dispatch(startTrip(getTrips(phone).tripQueue.find(trip => trip.remoteId === id)!.id!))
  server.db.trips.save({ ...server.db.trips.get(other.id)!, status: 'ACTIVE' })
  const { activeWorkflow } = getTrips(phone)
  await sync(phone)
  // Compares identity, so a copy of the trip with equal content would fail as well.
  expect(getTrips(phone).activeWorkflow).toBe(activeWorkflow)
  expect(activeWorkflow).toMatchObject({ remoteId: id })
})

test('a damaged task without a trip does not hold up the others', async () => {
  const phone = await startLoggedInPhone()
  const { driver, folder, office, server } = phone
  const { id } = await office.dispatchTrip({ ...driver, is_default: true })
  await sync(phone)
  // No trip has been started on the phone. The reports go to the default trip.
  for (let i = 0; i < 3; i++) await report(phone)
  await phone.end()
  await changeRows(folder, "UPDATE tripWorkflowEvent SET properties = '{' WHERE id = 1")
  await sync(await startPhoneOf(server, folder))
  // Three reports minus the damaged one. The row is left as dispatched, and no start event is
  // expected, unlike in the next test.
  expect(server.db.trips.get(id)!.events).toHaveLength(2)
})

test('tasks without a trip are uploaded once, even if a response gets lost', async () => {
  const phone = await startLoggedInPhone()
  const { driver, office, server } = phone
  const { id } = await office.dispatchTrip({ ...driver, is_default: true })
  // With this status the trip still has to be started, so the phone must put a `TRIP_STARTED`
  // before the first task although the driver started nothing.
  server.db.trips.save({ ...server.db.trips.get(id)!, status: 'ACCEPTED' })
  await sync(phone)
  await report(phone)
  const stopFault = loseResponse(server, SAVE)
  await expect(sync(phone)).rejects.toThrow()
  stopFault()
  await report(phone)
  await report(phone)
  await sync(phone)
  const { events, head_event_hash } = server.db.trips.get(id)!
  // One report arrived with the lost response and two followed. A repeated upload would show up as
  // a second start or a fourth task.
  expect(events.map(event => event.type)).toEqual([
    'TRIP_STARTED',
    'TASK_COMPLETED',
    'TASK_COMPLETED',
    'TASK_COMPLETED',
  ])
  expect(getTrips(phone).activeWorkflow).toMatchObject({
    isDefault: true,
    localEventHash: head_event_hash,
    remoteEventHash: head_event_hash,
  })
})
