/*
 * Checks when photos in forms are uploaded, postponed or given up, by running a phone against a
 * mock office and disturbing its requests. Most tests start a trip, hand in forms, and make the
 * server hang, refuse or lose responses. They then compare what has arrived on the backend with
 * what came back to the driver as unsent messages. Tests about time limits start a simulated clock
 * first, so that the 90 seconds of `maxWaitMs` pass at once.
 */
import { listDocumentImages } from 'app/actions/document'
import { discardMessage } from 'app/actions/messaging'
import { continueLogoutAfterFailure, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync, lazySync } from 'app/actions/sync'
import { completeTask, endTrip, startTrip } from 'app/actions/tripWorkflow'
import { createResponse } from 'app/models/forms/ActiveForm'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { changeRows } from 'simulation/testing/damage'
import { delay, hang, loseResponse, refuse } from 'simulation/testing/faults'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { expect, test } from 'vitest'

type Phone = Awaited<ReturnType<typeof startPhoneOf>>

const FILES = '/v1/files'
const SAVE = 'save_trip_workflow_events'
const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_RAW_DATA, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

/**
 * The download belongs to it, because it shows events that have arrived although their response
 * was lost.
 */
const sync = ({ dispatch }: Phone) =>
  dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS]))
/**
 * Photos that a form was sent without come back to the driver as unsent messages. Each is given as
 * its text and whether it has an image.
 */
const getReturned = ({ getState }: Phone) =>
  getState().messages.unsentMessages.map(({ image, text }) => [text, image !== null])

async function startOnTrip() {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office, server } = phone
  const { id } = await office.dispatchTrip(driver)
  await dispatch(forceSync(Object.values(SyncResources)))
  await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
  // The first event is left out, so the lists in the tests begin with what the driver does after
  // the start.
  const getEvents = () => server.db.trips.get(id)!.events.slice(1)
  return {
    ...phone,
    id,
    /**
     * Returns what the backend has received since the start: the photos in forms, and the types of
     * other events.
     */
    getArrived: () =>
      Promise.all(
        getEvents().map(async ({ properties, type }) => {
          // A form is shown by its first answer: the content of the photo, or null if it was sent
          // without one. A task without a form has no answer and is shown by its type.
          const [answer] = (properties as Form).responses ?? []
          if (!answer) return type
          return answer.value && new TextDecoder().decode(await server.db.readFile(answer.value.id))
        }),
      ),
  }
}

interface Form {
  responses?: { value: { id: string } | null }[]
}

/**
 * The content is also the file name, and tells the photos apart once they have arrived. The
 * temporary file must be gone afterwards, because handing in the form takes it over.
 */
async function handIn({ dispatch }: Phone, content: string) {
  const path = `${files.temporary}/${content}.jpg`
  await files.write(path, content)
  const photo = createResponse('file', new PickedPhoto(path))
  await dispatch(completeTask('report-weight', { name: 'Weight', responses: { photo } }))
  expect(await files.exists(path)).toBe(false)
}

/** Ends the trip, and returns the ID of the next one. */
async function endTripBeforeNext({ dispatch, driver, getState, office }: Trip) {
  // The end of the trip stays unsent behind its photos, so starting the next trip has to deal with
  // them first.
  await dispatch(endTrip())
  await office.dispatchTrip(driver)
  await dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  return getState().tripWorkflow.tripQueue[0].id!
}

/** Waits until uploads of photos have failed this often, and will be retried. */
const waitForFailure = ({ lines }: Phone, count: number) =>
  expect.poll(() => lines.filter(line => line.includes('sending the photo='))).toHaveLength(count)

test('events after a photo wait for it, and nothing else does', async () => {
  const trip = await startOnTrip()
  const { dispatch, getArrived, getState, server } = trip
  await dispatch(completeTask('accident'))
  await handIn(trip, 'ticket')
  await dispatch(completeTask('accident'))
  const { hangs, stopFault } = hang(server, FILES)
  const run = dispatch(forceSync())
  await hangs
  // Only the task before the photo is there. The one after it has to wait, as events are sent in
  // order.
  expect(await getArrived()).toEqual(['TASK_COMPLETED'])
  // The driver fills in another form in the meantime, and refreshes the trips.
  await handIn(trip, 'seal')
  // This download is another waiting resource, so the photo is postponed and `run` can end while
  // the upload still hangs.
  await dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await run
  expect(await getArrived()).toEqual(['TASK_COMPLETED'])
  stopFault()
  await sync(trip)
  const all = ['TASK_COMPLETED', 'ticket', 'TASK_COMPLETED', 'seal']
  expect(await getArrived()).toEqual(all)
  expect(getState().tripWorkflow.activeWorkflow!.hasUnsentEvents).toBe(false)
  // The upload that was broken off must not leave a second copy.
  expect(server.db.files.all()).toHaveLength(2)
  await expect.poll(listDocumentImages).toEqual([])
  expect(getReturned(trip)).toEqual([])
})

test('new records from the module do not interrupt the upload of photos', async () => {
  const trip = await startOnTrip()
  const { dispatch, getArrived, server } = trip
  await handIn(trip, 'ticket')
  const { hangs, stopFault } = hang(server, FILES)
  const run = dispatch(forceSync())
  await hangs
  // Raw data doesn't count as another waiting resource, so the photo arrives within `run`, without
  // a second sync.
  dispatch(lazySync([UPLOAD_RAW_DATA]))
  stopFault()
  await run
  expect(await getArrived()).toEqual(['ticket'])
})

test('a photo that has arrived is not uploaded again after a restart', async () => {
  const trip = await startOnTrip()
  await handIn(trip, 'ticket')
  // The photo gets through but its event doesn't, so the phone has to remember across the restart
  // that the file is already there.
  const stopFault = refuse(trip.server, SAVE, 'InternalError')
  await sync(trip)
  await trip.end()
  stopFault()
  const phone = await startPhoneOf(trip.server, trip.folder)
  await sync(phone)
  expect(await trip.getArrived()).toEqual(['ticket'])
  expect(trip.server.db.files.all()).toHaveLength(1)
})

test('a login waits for no photo, and a logout waits for all of them', async () => {
  const trip = await startOnTrip()
  const { dispatch, getArrived, network, server } = trip
  network.isOff = true
  await handIn(trip, 'ticket')
  // This logs out although the photo is still unsent.
  await dispatch(continueLogoutAfterFailure())
  network.isOff = false
  const { stopFault } = hang(server, FILES)
  // Uploads hang here, so the login would be stuck if it tried the photo. `sendPhoto` postpones
  // photos until the user is logged in.
  await logIn(trip)
  expect(await getArrived()).toEqual([])
  stopFault()
  await dispatch(markUserAsLoggedOut())
  expect(await getArrived()).toEqual(['ticket'])
})

test('a new plan is answered even if photos take too long', async () => {
  startClock('2024-03-10T12:00Z')
  const trip = await startOnTrip()
  await handIn(trip, 'ticket')
  await trip.office.changeTrip({ id: trip.id })
  hang(trip.server, FILES)
  // Answering the plan needs all earlier events on the backend. After 90 seconds, the form is
  // therefore sent without its photo, and the answer follows it.
  await runTimersUntil(trip.dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS])))
  expect(await trip.getArrived()).toEqual([null, 'CONFIG_ACCEPTED'])
})

test('the next trip starts even if photos of the previous one take too long', async () => {
  startClock('2024-03-10T12:00Z')
  const trip = await startOnTrip()
  const { dispatch, getArrived, getState, server } = trip
  await handIn(trip, 'ticket')
  await handIn(trip, 'seal')
  const id = await endTripBeforeNext(trip)
  // Both photos share one time limit. The first uses up the 90 seconds, and since nothing has
  // arrived to reset `wait.end`, the second is given up at once.
  hang(server, FILES)
  await runTimersUntil(dispatch(startTrip(id)))
  expect(getState().tripWorkflow.activeWorkflow).toMatchObject({ id, status: 'ACTIVE' })
  expect(await getArrived()).toEqual([null, null, 'TRIP_COMPLETED'])
  expect(getReturned(trip)).toEqual(Array(2).fill(['Report Weight', true]))
  // The images outlive the trip, because the messages still need them. Discarding a message
  // deletes its image.
  for (const message of getState().messages.unsentMessages) {
    expect(await listDocumentImages()).toContain(message.image)
    await dispatch(discardMessage(message))
  }
  expect(await listDocumentImages()).toEqual([])
})

test('the next trip waits for photos for as long as they keep arriving', async () => {
  startClock('2024-03-10T12:00Z')
  const trip = await startOnTrip()
  const { dispatch, getArrived, server } = trip
  for (const content of ['ticket', 'seal', 'receipt']) await handIn(trip, content)
  const id = await endTripBeforeNext(trip)
  // Three uploads of 80 seconds take 240, far more than the limit of 90. They still pass, because
  // each arrival clears `wait.end` and the next photo gets its own 90 seconds.
  delay(server, FILES, () => advanceTime({ seconds: 80 }))
  const stopFault = refuse(server, 'seal', 'InternalError')
  const start = dispatch(startTrip(id))
  await waitForFailure(trip, 1)
  stopFault()
  // The first retry comes after 3 seconds.
  await advanceTime({ seconds: 3 })
  await start
  expect(await getArrived()).toEqual(['ticket', 'seal', 'receipt', 'TRIP_COMPLETED'])
})

test('the driver sees when the next trip waits for photos', async () => {
  const trip = await startOnTrip()
  const { dispatch, getState, server } = trip
  for (const content of ['ticket', 'seal']) await handIn(trip, content)
  const id = await endTripBeforeNext(trip)
  const getReason = () => getState().busy.reasons.at(-1)
  // The faults stop the run at two points in turn: at the second photo, and then at the event that
  // ends the trip, which is sent after all photos.
  const end = hang(server, 'TRIP_COMPLETED')
  const photo = hang(server, 'seal')
  const start = dispatch(startTrip(id))
  await photo.hangs
  expect(getReason()).toBe('SENDING PHOTOS OF YOUR LAST TRIP')
  photo.stopFault()
  await end.hangs
  expect(getReason()).toBe('STARTING TRIP')
  end.stopFault()
  await start
})

test('a trip start fails soon if the connection is lost while photos are sent, and loses none', async () => {
  startClock('2024-03-10T12:00Z')
  const trip = await startOnTrip()
  const { dispatch, getArrived, network, server } = trip
  for (const content of ['ticket', 'seal']) await handIn(trip, content)
  const id = await endTripBeforeNext(trip)
  const { hangs, stopFault } = hang(server, 'seal')
  const start = dispatch(startTrip(id))
  await hangs
  network.isOff = true
  // The pause doubles from 3 to 12 seconds. The fourth failure would need 24, so `insist` stops
  // there after 21 seconds of pauses instead of using up the full 90.
  for (const [index, seconds] of [3, 6, 12].entries()) {
    await waitForFailure(trip, index + 1)
    await advanceTime({ seconds })
  }
  await expect(start).rejects.toMatchObject({ code: 'ConnectionFailed' })
  // Without any connection, the start fails before it gets to the photos.
  await expect(dispatch(startTrip(id))).rejects.toMatchObject({ code: 'ConnectionFailed' })
  network.isOff = false
  stopFault()
  // Each upload run begins with a new `PhotoWait`, so a photo that was given up in the failed
  // start is tried again.
  await dispatch(startTrip(id))
  expect(await getArrived()).toEqual(['ticket', 'seal', 'TRIP_COMPLETED'])
})

test('canceling the start of the next trip loses no photo of the previous one', async () => {
  startClock('2024-03-10T12:00Z')
  const trip = await startOnTrip()
  const { dispatch, getArrived, getState, server } = trip
  for (const content of ['ticket', 'seal']) await handIn(trip, content)
  const id = await endTripBeforeNext(trip)
  const { hangs, stopFault } = hang(server, 'seal')
  const start = dispatch(startTrip(id))
  await hangs
  // A canceled waiter no longer makes the photo urgent. When its time runs out, it is postponed
  // instead of given up.
  dispatch(getState().busy.cancellation!.action)
  await start
  await runTimersUntil(expect.poll(() => getState().sync.waiters).toEqual([]))
  stopFault()
  await sync(trip)
  expect(await getArrived()).toEqual(['ticket', 'seal', 'TRIP_COMPLETED'])
})

test.each([
  [
    'is sent with it if the backend refused the form',
    'ticket',
    (server: Server) => refuse(server, SAVE, 'InternalError'),
  ],
  [
    'is sent without it if only the response was lost',
    null,
    (server: Server) => loseResponse(server, SAVE),
  ],
])('a form that was to be sent without its photo %s', async (_, photo, disturb) => {
  startClock('2024-03-10T12:00Z')
  const trip = await startOnTrip()
  await handIn(trip, 'ticket')
  const stopFault = disturb(trip.server)
  const photos = hang(trip.server, FILES)
  // The upload hangs until the time limit passes and the form goes out without its photo. The sync
  // then fails in both cases, which is expected here.
  await runTimersUntil(sync(trip).catch(() => {}))
  // The phone can't know yet whether the form has arrived, so it must not hand the photo back.
  expect(getReturned(trip)).toEqual([])
  photos.stopFault()
  stopFault()
  await sync(trip)
  // A refused form is still unsent, so it can take its photo along now. If only the response was
  // lost, the form is already there without it, and the photo goes back to the driver.
  expect(await trip.getArrived()).toEqual([photo])
  expect(getReturned(trip)).toEqual(photo ? [] : [['Report Weight', true]])
})

// Each row gives the photo that should arrive, and a change made while the form is still unsent.
// If the change returns a path, that path is written into the stored form.
test.each<[string, string | null, (trip: Phone & Pick<Trip, 'server'>) => unknown]>([
  ['is refused for good', null, ({ server }) => refuse(server, FILES, 'ValidationError')],
  ['is gone', null, async () => files.delete(await findPhoto())],
  ['is empty', null, async () => files.write(await findPhoto(), '')],
  // An earlier build stored the photo like this.
  [
    'is still where the camera saved it',
    'ticket',
    async () => {
      await files.move(await findPhoto(), `${files.temporary}/old.jpg`)
      return `${files.temporary}/old.jpg`
    },
  ],
  ['has a path to another folder', null, () => `${files.library}/korvanta.db`],
])('a form whose photo %s is still uploaded', async (_, photo, change) => {
  const trip = await startOnTrip()
  // Without a connection, the photo stays on the phone until it has been changed.
  trip.network.isOff = true
  await handIn(trip, 'ticket')
  const path = await change(trip)
  await trip.end()
  // Rows are changed only after the app has ended, and the restarted phone then reads them.
  // `json_set` replaces just the value of the first answer.
  if (typeof path === 'string') {
    const value = `json_set(properties, '$.responses[0].value', '${path}')`
    const where = "type = 'TASK_COMPLETED'"
    await changeRows(
      trip.folder,
      `UPDATE tripWorkflowEvent SET properties = ${value} WHERE ${where}`,
    )
  }
  const phone = await startPhoneOf(trip.server, trip.folder)
  await sync(phone)
  expect(await trip.getArrived()).toEqual([photo])
  expect(getReturned(phone)).toEqual(photo ? [] : [['Report Weight', true]])
})

type Server = Trip['server']
type Trip = Awaited<ReturnType<typeof startOnTrip>>

/**
 * Takes the first stored image, so it suits tests with a single photo.
 */
async function findPhoto() {
  const [name] = await listDocumentImages()
  return `${files.library}/${name}`
}
