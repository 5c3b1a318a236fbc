// @vitest-environment happy-dom

import { END_CONNECT, SYNC_COMPLETE } from 'app/actions/device/types'
import { sendMessage } from 'app/actions/messaging'
import { markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { completeTask, startTrip } from 'app/actions/tripWorkflow'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { createResponse } from 'app/models/forms/ActiveForm'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { copied } from 'app/platform/clipboard/index.node'
import { files } from 'app/platform/files'
import { act } from 'react'
import { refuse } from 'simulation/testing/faults'
import { startPhoneOf, startPhoneWithOffice } from 'simulation/testing/office'
import { drawScreen, press, see, waitFor } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { StrandedMessage } from './StrandedMessage'

test('a message whose chat is gone comes back to its driver alone', async () => {
  const phone = await startPhoneWithOffice()
  await drawScreen(phone, <StrandedMessage />)
  await act(async () => phone.dispatch(sendMessage('gone', { text: 'At the gate' })))
  await see('At the gate')
  await press('COPY TEXT')
  expect(copied).toEqual(['At the gate'])
  await act(async () => phone.dispatch(markUserAsLoggedOut()))
  await waitFor(() => !document.body.textContent!.includes('At the gate'))
})

vi.stubEnv('TZ', 'America/Chicago')

test('a form of a cancelled trip comes back to its driver, once the truck stands', async () => {
  const { dispatch, driver, end, folder, getState, network, office, server } =
    await startPhoneWithOffice()
  const sync = () => dispatch(forceSync(Object.values(SyncResources)))
  const { id } = await office.dispatchTrip(driver)
  await sync()
  await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
  network.isOff = true
  const responses = {
    ticket_number: createResponse('text', 'T-7'),
    weighed_at: createResponse('datetime', Temporal.Instant.from('2024-03-10T12:05Z')),
    fee: createResponse('int', null),
    is_full: createResponse('bool', true),
    trailer: createResponse('object_ref', { remoteId: '7', displayName: '53-118' }),
  }
  await dispatch(completeTask('report-weight', { name: 'Weight', responses }))
  await dispatch(completeTask('task-1', { name: 'Header', responses }))
  await office.cancelTrip({ id })
  refuse(server, 'save_trip_workflow_events', 'ValidationError')
  network.isOff = false
  await sync()
  await end()

  const phone = await startPhoneOf(server, folder)
  phone.dispatch({ type: END_CONNECT, dev: new Device(), success: true })
  phone.dispatch({ type: SYNC_COMPLETE })
  const vehicle = new Vehicle({ isInMotion: true, isEngineRunning: true })
  phone.dispatch({ type: SET_VEHICLE, vehicle })
  await drawScreen(phone, <StrandedMessage />)
  expect(document.body.textContent).not.toContain('T-7')
  await act(async () =>
    phone.dispatch({ type: SET_VEHICLE, vehicle: vehicle.clone({ isInMotion: false }) }),
  )
  await see('This form was not handed in, because you are no longer on its trip:')
  await press('COPY TEXT')
  const text =
    'Report Weight\nScale Ticket Number: T-7\nweighed_at: 7:05 AM Mar 10, 2024\nis_full: yes\ntrailer: 53-118'
  expect(copied.at(-1)).toBe(text)
  await press('DISMISS')
  await waitFor(() => phone.getState().messages.unsentMessages.length === 0)
})

test('the driver is asked for a photo that the form of a trip has gone without', async () => {
  const phone = await startPhoneWithOffice()
  const { dispatch, driver, getState, office, server } = phone
  await office.dispatchTrip(driver)
  await dispatch(forceSync(Object.values(SyncResources)))
  await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
  await drawScreen(phone, <StrandedMessage />)
  refuse(server, '/v1/files', 'ValidationError')
  const path = `${files.temporary}/ticket.jpg`
  await files.write(path, 'ticket')
  const responses = { photo: createResponse('file', new PickedPhoto(path)) }
  await dispatch(completeTask('report-weight', { name: 'Weight', responses }))
  await act(async () => dispatch(forceSync([SyncResources.UPLOAD_TRIP_WORKFLOW_EVENTS])))
  await see('Please send it as a document:Report Weight')
  await press('DISMISS')
  await waitFor(() => getState().messages.unsentMessages.length === 0)
})
