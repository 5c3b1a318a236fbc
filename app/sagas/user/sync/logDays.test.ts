/*
 * Checks that invalid time zones, start times and names from the backend don't get into the stored
 * logs and profile. Both tests change something on the server, sync a single resource and then
 * restart the phone from its folder, so that they compare what was saved and not just what was in
 * memory.
 */
import { processChangeRequest } from 'app/actions/changeRequests'
import { forceSync } from 'app/actions/sync'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import type { ChangeRequests } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { expect, test } from 'vitest'

const { DOWNLOAD_CHANGE_REQUESTS, DOWNLOAD_DRIVER_PROFILE } = SyncResources

test('a carrier without a valid time zone leaves the log days unchanged', async () => {
  const { dispatch, end, folder, getState, server } = await startLoggedInPhone()
  const { startTime, timezone } = getState().carrier!
  const carrier = server.db.carriers.get('100')!
  const nowhere = { timezone: 'Mars/Olympus', start_time_of_day: '25:00:00' }
  // The name changes in the same update, which shows that the valid part is applied while the zone
  // and the start time keep their old values.
  server.db.carriers.save({ ...carrier, ...nowhere, name: 'New name', version: 9 })
  await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
  await end()

  const restarted = await startPhoneOf(server, folder)
  const expected = { name: 'New name', startTime, timezone }
  expect(restarted.getState()).toMatchObject({ carrier: expected, user: { isLoggedIn: true } })

  // A new phone has no earlier values to keep, so it falls back to midnight and its own time zone.
  const newPhone = await startPhoneOf(server)
  await logIn(newPhone)
  expect(newPhone.getState()).toMatchObject({
    carrier: { startTime: '00:00:00', timezone: Temporal.Now.timeZoneId() },
    user: { isLoggedIn: true },
  })
})

const nothing = { carrier: {}, driver: {} }

// The timestamp has its own row because Temporal also accepts such a string where it expects a
// time zone. In the rows with an object, the valid name is applied and the number beside it is
// dropped.
test.each([
  ['carrier.timezone', 'Mars/Olympus', nothing],
  ['carrier.timezone', '2024-03-01T10:00:00Z', nothing],
  ['carrier.start_time_of_day', '7 am', nothing],
  ['carrier', { name: 'Acme', timezone: 7 }, { ...nothing, carrier: { name: 'Acme' } }],
  ['driver', 'Ann', nothing],
  ['driver', { first_name: 'Ann', last_name: 7 }, { ...nothing, driver: { firstName: 'Ann' } }],
])('a request to change "%s" to %j applies only valid values', async (field, value, changes) => {
  const { dispatch, driver, end, folder, getState, office, server } = await startLoggedInPhone()
  const { date, ...before } = getState().dailyLogs.all.at(-2)!
  const type = 'EDIT_HEADER_FIELD'
  await office.requestChange({ ...driver, date, type, payload: { field, value } })
  await dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS]))
  const [request] = getState().changeRequests.all as ChangeRequests.EditHeaderFields[]
  // The driver accepts every field, so it is the app that has to leave out the invalid ones.
  const fields = request.payload.fields.map(edit => ({ ...edit, status: LogIssueStatus.Accepted }))
  await dispatch(processChangeRequest({ request, status: 'ACCEPTED', fields }))
  await end()

  const restarted = await startPhoneOf(server, folder)
  const after = restarted.getState().dailyLogs.byDate[date]
  expect(after.carrier).toEqual(before.carrier.clone(changes.carrier))
  expect(after.driver).toEqual(before.driver.clone(changes.driver))
})
