/*
 * Runs simulated phones against a simulated server and office to check what a driver is told about
 * changes that were never uploaded. The tests first sync so that nothing is pending, then cut the
 * connection or lose a response, make changes and let the logout fail. Some then continue the logs
 * on a second phone and log in on the first one again, which is when the unsent changes are
 * compared with the new logs. The texts shown before the logout and after the next login are the
 * results being checked.
 */
import { processChangeRequest } from 'app/actions/changeRequests'
import { deleteEldEvent, editHeaderFields, updateDailyLogs } from 'app/actions/dailyLog'
import { certifyDailyLog } from 'app/actions/eld'
import { sendMessage } from 'app/actions/messaging'
import { forceSync } from 'app/actions/sync'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { startChat } from 'simulation/testing/chat'
import { holdClock } from 'simulation/testing/clock'
import { loseResponse } from 'simulation/testing/faults'
import { openInspections } from 'simulation/testing/inspections'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { fileReceipt } from 'simulation/testing/papers'
import { record } from 'simulation/testing/twoPhones'
import { expect, test, vi } from 'vitest'
import {
  continueLogoutAfterFailure,
  describeLostChanges,
  describeUnsentChanges,
  markUserAsLoggedOut,
  updateProfile,
} from '.'

type Phone = Awaited<ReturnType<typeof startPhoneOf>>

/**
 * Keeps just the bullet lines, so the title and the closing hint about other phones don't matter
 * to tests that use this.
 */
const getItems = (text: string) => text.split('\n').filter(line => line.startsWith('•'))
const sign = ({ dispatch }: Phone, { currentVehicle: vehicle, date }: DailyLog) =>
  dispatch(certifyDailyLog(date, 'image', { vehicleType: 'dailyLog', vehicle }))

test('all unsent changes are listed at the logout, but only the lost ones at the next login', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, network, office, server } = phone
  const { date } = getState().dailyLogs.all.at(-3)!
  const payload = { field: 'trailer_info', value: '7' }
  await office.requestChange({ ...driver, date, type: 'EDIT_HEADER_FIELD', payload })
  // Fetches the office's request by itself, so that it is in the store before the full sync that
  // follows.
  await dispatch(forceSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
  await dispatch(forceSync())
  // This is the baseline: a request that was downloaded but not answered isn't a change by the
  // driver, and nothing else is pending yet.
  expect(await dispatch(describeUnsentChanges())).toBe('')
  // The first of these three is the log at position -3, so it has the same date as the office's
  // request above.
  const [dayBefore, yesterday, today] = getState().dailyLogs.all.slice(-3)
  const [first, second, third] = dayBefore.activeEldEvents.filter(
    ({ eventType, eventRecordOrigin }) => eventType === 1 && eventRecordOrigin === 2,
  )

  network.isOff = true
  await dispatch(deleteEldEvent(first.sequenceNo!, date))
  // A correction deletes the event and adds a clone that points back to it through
  // sourceSequenceNo. It returns the added event, so that the result can be corrected or deleted
  // in turn.
  const correct = (event: ELDEvent) =>
    updateDailyLogs(updater => {
      updater.deleteEldEvent(date, event.sequenceNo!)
      const changes = { annotation: 'corrected', sourceSequenceNo: event.sequenceNo }
      return updater.addEldEvent(date, event.clone(changes)).payload
    })
  // Two corrections in a row must give one line, for the final event. The version in between never
  // left the phone and isn't listed.
  await dispatch(correct(await dispatch(correct(second))))
  // A corrected event that is then deleted counts as a deletion of the original. Together with the
  // first event, this makes the two deletion lines expected below.
  const corrected = await dispatch(correct(third))
  await dispatch(deleteEldEvent(corrected.sequenceNo!, date))
  const [request] = getState().changeRequests.all
  await dispatch(processChangeRequest({ request, status: 'REJECTED' }))
  await dispatch(editHeaderFields(today.date, { trailerInfo: 'T-9', shippingInfo: 'BOL 7' }))
  await dispatch(editHeaderFields(today.date, { 'coDriver.firstName': 'Bo' }))
  await sign(phone, yesterday)
  await dispatch(updateProfile({ dutyCycleType: 'US_60/7', lastName: 'Lee' }))
  // The phone has connected to a new truck. Drivers can't enter that themselves.
  await dispatch(updateProfile({ savedDevices: [{ uid: 'eld-1', displayName: 'PT30 1' }] }))
  // Matches texts such as "OFF DUTY at 8:00 AM on March 4". The raw string keeps the backslashes
  // for the RegExp constructor.
  const status = String.raw`[A-Z ]+ at \d+:\d\d [AP]M on \w+ \d+`
  // The order matters, because toEqual compares position by position: changes to the logs come
  // first, then the profile fields. The saved device has no line, since nameFields leaves it out.
  const all = [
    expect.stringMatching(new RegExp(`^• ${status}$`)),
    expect.stringMatching(new RegExp(`^• Deletion of ${status}$`)),
    expect.stringMatching(new RegExp(`^• Deletion of ${status}$`)),
    expect.stringMatching(/^• Answer to a change request of \w+ \d+$/),
    expect.stringMatching(/^• Signature of \w+ \d+$/),
    expect.stringMatching(/^• Trailer of \w+ \d+$/),
    expect.stringMatching(/^• Shipping document of \w+ \d+$/),
    expect.stringMatching(/^• Co-driver of \w+ \d+$/),
    '• Duty cycle',
    '• Last name',
  ]
  expect(getItems(await dispatch(describeUnsentChanges()))).toEqual(all)
  // The logout fails because its upload can't get through. Only the explicit decision to continue
  // lets the driver leave with unsent changes.
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow()
  await dispatch(continueLogoutAfterFailure())

  // The second phone uses the same server but has none of the first one's offline changes. It
  // repeats the trailer, the signature and the last name, so these must not be reported as lost
  // later, while the duty cycle is left alone.
  const other = await startPhoneOf(server)
  await logIn(other)
  await other.dispatch(editHeaderFields(today.date, { trailerInfo: 'T-9' }))
  // Signs this phone's own copy of the log, because the signature takes the vehicle from the log
  // it is given.
  await sign(other, other.getState().dailyLogs.byDate[yesterday.date])
  await other.dispatch(updateProfile({ lastName: 'Lee' }))
  await other.dispatch(markUserAsLoggedOut())

  network.isOff = false
  await logIn(phone)
  expect(getItems(await dispatch(describeLostChanges()))).toEqual(['• Duty cycle'])
  // The office's request is open again.
  expect(getState().changeRequests.all).toMatchObject([{ date, status: 'LOCALLY_OPENED' }])
})

test('driving is the only automatic record in the list of unsent changes', async () => {
  holdClock('2026-03-04T08:00:00-06:00')
  const phone = await startLoggedInPhone()
  // Uploads what the login created, so that just the two records below can show up as unsent.
  await phone.dispatch(forceSync())
  phone.network.isOff = true
  await record(phone, 3, 'drive')
  // Moves the clock on by one hour (3,600,000 ms), so that the guessed end comes after the drive.
  vi.setSystemTime(Date.now() + 3_600_000)
  await record(phone, 4, 'guessed end')
  const items = getItems(await phone.dispatch(describeUnsentChanges()))
  // Both records are unsent, but the guessed end must not appear, as the driver didn't enter it
  // and couldn't repeat it.
  expect(items).toEqual([expect.stringMatching(/^• DRIVING at/)])
})

test("an answer to a change request isn't lost if only the response to its upload was lost", async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office, server } = phone
  const { date } = getState().dailyLogs.all.at(-3)!
  const payload = { field: 'trailer_info', value: '7' }
  await office.requestChange({ ...driver, date, type: 'EDIT_HEADER_FIELD', payload })
  await dispatch(forceSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
  const [request] = getState().changeRequests.all
  await dispatch(processChangeRequest({ request, status: 'REJECTED' }))
  // The server carries out the upload but the phone never hears of it, so the phone still takes
  // its answer for unsent when the logout fails.
  const stopFault = loseResponse(server, 'update_daily_logs')
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow()
  await dispatch(continueLogoutAfterFailure())
  // The fault must end here, or the second phone's uploads would fail as well.
  stopFault()

  const other = await startPhoneOf(server)
  await logIn(other)
  // Changes the very field that the request was about, so the log has moved on by the time the
  // first phone returns.
  await other.dispatch(editHeaderFields(date, { trailerInfo: 'T-9' }))
  await other.dispatch(markUserAsLoggedOut())

  await logIn(phone)
  expect(await dispatch(describeLostChanges())).toBe('')
  // Unlike in the first test, the request doesn't open again, because the server already has the
  // answer.
  expect(getState().changeRequests.all).toEqual([])
})

test('unsent inspections, documents and messages are listed even after the chat has ended', async () => {
  const phone = await startChat()
  const { dispatch, getState, network } = phone
  await dispatch(forceSync())
  // The inspection is reported while the phone is still online, yet it counts as unsent because no
  // sync follows before the network goes off.
  await openInspections(phone).report('Tires')
  network.isOff = true
  await dispatch(fileReceipt('Diesel'))
  await dispatch(sendMessage(null, { text: 'At the gate' }))
  // The app's own notices about forms aren't listed.
  await dispatch(sendMessage(null, { text: 'Done', attributes: { workflow_event_hash: 'E5' } }))
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow()
  // The failed logout has already emptied the chat channels in the store, so the message listed
  // below can't come from there.
  expect(getState().messages.chatChannels).toEqual([])
  // Compares the whole text. The hint about entering changes on another phone is missing because
  // it is added only for changes to the logs or the profile, and there are none here.
  expect(await dispatch(describeUnsentChanges())).toBe(
    `These are only on this phone. They will be sent when you log in on it again:

• Inspection of truck PL-101 on March 4
• Fuel Receipt of March 4
• Message: At the gate`,
  )
})
