// @vitest-environment happy-dom

import { END_CONNECT, SYNC_COMPLETE } from 'app/actions/device/types'
import { listDocumentImages } from 'app/actions/document'
import { sendMessage } from 'app/actions/messaging'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { completeTask, startTrip } from 'app/actions/tripWorkflow'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { createResponse, type SubmittedResponse } from 'app/models/forms/ActiveForm'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { copied } from 'app/platform/clipboard/index.node'
import { files } from 'app/platform/files'
import { shared } from 'app/platform/share/index.node'
import { act } from 'react'
import { demoDriver } from 'simulation/backend/seed'
import { refuse } from 'simulation/testing/faults'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import {
  drawScreen,
  findControls,
  findShown,
  getName,
  press,
  see,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { StrandedMessage } from './StrandedMessage'

test('a message whose chat is gone is returned to its driver only', async () => {
  const phone = await startLoggedInPhone()
  await drawScreen(phone, <StrandedMessage />)
  // No chat with this id was set up, so the message can't be delivered and becomes stranded.
  await act(async () => phone.dispatch(sendMessage('gone', { text: 'At the gate' })))
  await see('At the gate')
  await press('COPY TEXT')
  expect(copied).toEqual(['At the gate'])
  await act(async () => phone.dispatch(markUserAsLoggedOut()))
  // StrandedMessage looks for messages only while the user is logged in, so the logout removes the
  // prompt although nobody has dismissed it.
  await waitFor(() => !document.body.textContent!.includes('At the gate'))
})

// Runs while the tests are being registered, before the first one starts. The time in the copied
// text depends on this zone: on March 10, 2024, 12:05Z is 7:05 AM in Chicago, five hours behind
// UTC.
vi.stubEnv('TZ', 'America/Chicago')

test('a form of a canceled trip is returned to its driver once the truck has stopped', async () => {
  const { dispatch, driver, end, folder, getState, network, office, server } =
    await startLoggedInPhone()
  const sync = () => dispatch(forceSync(Object.values(SyncResources)))
  const { id } = await office.dispatchTrip(driver)
  await sync()
  await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
  // The forms have to be completed while the phone can't reach the server. Otherwise they could be
  // delivered before the office cancels the trip.
  network.isOff = true
  // Holds one response of several types, to check how each is written as text. The fee has no
  // value, and its line is missing from the expected text.
  const responses = {
    ticket_number: createResponse('text', 'T-7'),
    weighed_at: createResponse('datetime', Temporal.Instant.from('2024-03-10T12:05Z')),
    fee: createResponse('int', null),
    is_full: createResponse('bool', true),
    trailer: createResponse('object_ref', { remoteId: '7', displayName: '53-118' }),
  }
  await dispatch(completeTask('report-weight', { name: 'Weight', responses }))
  // This second form leaves no message: the copied text names only Report Weight, and a single
  // DISMISS empties the list.
  await dispatch(completeTask('task-1', { name: 'Header', responses }))
  await office.cancelTrip({ id })
  // Must be in place before the network returns, because the sync that follows is the one whose
  // events have to be refused.
  refuse(server, 'save_trip_workflow_events', 'ValidationError')
  network.isOff = false
  await sync()
  await end()

  // A new phone starts from the same folder after the first has ended, so the message has to come
  // from what was stored, not from memory.
  const phone = await startPhoneOf(server, folder)
  phone.dispatch({ type: END_CONNECT, dev: new Device(), success: true })
  phone.dispatch({ type: SYNC_COMPLETE })
  // The prompt must stay hidden while the truck moves. The engine keeps running when isInMotion
  // turns false below, so stopping alone is enough to show it.
  const vehicle = new Vehicle({ isInMotion: true, isEngineRunning: true })
  phone.dispatch({ type: SET_VEHICLE, vehicle })
  await drawScreen(phone, <StrandedMessage />)
  expect(document.body.textContent).not.toContain('T-7')
  await act(async () =>
    phone.dispatch({ type: SET_VEHICLE, vehicle: vehicle.clone({ isInMotion: false }) }),
  )
  await see('This form was not submitted because you are no longer on its trip:')
  await press('COPY TEXT')
  const text =
    'Report Weight\nScale Ticket Number: T-7\nweighed_at: 7:05 AM Mar 10, 2024\nis_full: yes\ntrailer: 53-118'
  // Only the last copy is checked, since the list of copied texts is shared with the test above.
  expect(copied.at(-1)).toBe(text)
  await press('DISMISS')
  await waitFor(() => phone.getState().messages.unsentMessages.length === 0)
})

test("a photo that was left out of a trip's form stays until its driver deletes it", async () => {
  const { dispatch, driver, end, folder, getState, office, server } = await startLoggedInPhone()
  await office.dispatchTrip(driver)
  await dispatch(forceSync(Object.values(SyncResources)))
  await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
  // The form's events may get through, but the upload of its photos is refused, so the photos are
  // what is left to return to the driver.
  refuse(server, '/v1/files', 'ValidationError')
  const responses: Record<string, SubmittedResponse> = {}
  for (const content of ['ticket', 'seal', '']) {
    const path = `${files.temporary}/${content}.jpg`
    await files.write(path, content)
    responses[`photo of ${content}`] = createResponse('file', new PickedPhoto(path))
  }
  await dispatch(completeTask('report-weight', { name: 'Weight', responses }))
  await dispatch(forceSync([SyncResources.UPLOAD_TRIP_WORKFLOW_EVENTS]))
  await dispatch(markUserAsLoggedOut())
  await end()

  const phone = await startPhoneOf(server, folder)
  await drawScreen(phone, <StrandedMessage />)
  // A different email makes this another driver on the same phone.
  await act(async () =>
    phone.dispatch(login({ ...demoDriver, email: 'codriver@korvanta.example' })),
  )
  await act(async () => phone.dispatch(markUserAsLoggedIn()))
  // The list itself is empty for the other driver, so the message isn't merely hidden by the
  // component.
  expect(phone.getState().messages.unsentMessages).toEqual([])
  await act(async () => phone.dispatch(markUserAsLoggedOut()))
  await act(() => logIn(phone))
  // Fails once only, so that the same photo can be shared properly in the loop below.
  vi.spyOn(shared, 'push').mockImplementationOnce(() => {
    throw new Error('no space left')
  })
  await press('SHARE')
  await see('no space left')
  // This closes the error. The note itself has a photo at this point, so its own button says
  // DELETE, and the message survives.
  await press('DISMISS')
  for (const content of ['ticket', 'seal']) {
    await see('Please save it with SHARE and send it as a document:Report Weight')
    await press('SHARE')
    const { path } = await waitFor(() => shared.pop())
    expect(await files.readText(path)).toBe(content)
    // The next note looks almost the same, so the dialog's element is remembered. Waiting until it
    // leaves the document makes sure that the next round doesn't act on the note just deleted.
    const [note] = findShown('[role=dialog]')
    await press('DELETE')
    await waitFor(() => !note.isConnected)
    // DELETE discards the message and the photo's file together.
    expect(await files.exists(path)).toBe(false)
  }
  await see('Please send it as a document:Report Weight')
  // No file was found for the last photo. Without a path there is nothing to share, so the text
  // doesn't mention SHARE and the button reads DISMISS.
  expect(findControls().map(getName)).toEqual(['DISMISS'])
  await press('DISMISS')
  await waitFor(() => phone.getState().messages.unsentMessages.length === 0)
  expect(await listDocumentImages()).toEqual([])
})
