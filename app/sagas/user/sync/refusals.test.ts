/*
 * Drives the app's sync against a simulated backend that refuses, corrupts or never answers chosen
 * requests, and checks that the driver can still log in and that recorded entries survive. The
 * phones of a test share one `server`; starting a phone with the folder of an ended one continues
 * from what that phone had stored, while leaving the folder out gives a new phone. The helpers
 * that install a fault return a function that stops it, so many tests record during the fault,
 * stop it, and force another sync to see the logs come together. `workIn` writes a truck's number
 * as the note of an entry and `getTrucks` reads both back, which exposes lost, doubled or mixed-up
 * entries.
 */
import { addLocalUnidentifiedEvents, processChangeRequest } from 'app/actions/changeRequests'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import {
  continueLogoutAfterFailure,
  copyAvatarFromPath,
  getAbsoluteAvatarPath,
  markUserAsLoggedOut,
  updateProfile,
} from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { getVehicleByVin, loadVehicle } from 'app/actions/vehicle'
import { MaxDaysToSync, SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { ChangeRequests, DailyLog, DailyLogEvent, Vehicle } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { demoDriver, findDemoDriver } from 'simulation/backend/seed'
import { dutyStatus } from 'simulation/testing/changeRequests'
import { corruptResponse, loseResponse, refuse } from 'simulation/testing/faults'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { expect, test } from 'vitest'

const { AssignLocalEldEvents } = ChangeRequests
const everything = Object.values(SyncResources)

/** Makes single values of the driver and the carrier invalid. */
const corruptProfile = (server: Phone['server']) =>
  corruptResponse(server, 'email first_name', ({ driver }) => {
    // `Object.assign` replaces only the named values, so the rest of the answer, such as
    // `last_name`, stays valid. The checks let answers without a driver or carrier through
    // unchanged.
    if (driver) Object.assign(driver, { phone_number: 7, duty_cycle_type: {} })
    if (driver?.carrier) Object.assign(driver.carrier, { name: -1, feature_flags: [null] })
  })

type Phone = Awaited<ReturnType<typeof startLoggedInPhone>>

/** Each function causes one fault. It may return a check of what must have been synced anyway. */
const faults: Record<string, (phone: Phone) => Promise<(() => unknown) | undefined>> = {
  async 'a vehicle is gone'({ dispatch, server }) {
    const [gone, changed] = server.db.vehicles.all()
    for (const { vin } of [gone, changed]) await dispatch(loadVehicle(vin, true))
    // The condition limits the refusal to requests for the first vehicle. The second one is still
    // answered, so the check can demand its new unit number.
    refuse(server, 'node(', 'NodeNotFound', ({ vehicle_id }) => vehicle_id === gone.id)
    server.db.vehicles.save({ ...changed, power_unit_number: 'PL-900', version: 7 })
    return async () =>
      expect(await dispatch(getVehicleByVin(changed.vin))).toMatchObject({
        cmvPowerUnitNumber: 'PL-900',
      })
  },
  async 'the old carrier is gone'({ driver, getState, office, server }) {
    // The driver moves to carrier 101 before requests for carrier 100 start to fail. The phone
    // learns of the move only by syncing, and must end up with 101 despite the refusal.
    await office.updateDriver({ ...driver, carrier_id: '101' })
    refuse(server, 'node(', 'NodeNotFound', ({ carrier_id }) => carrier_id === '100')
    return () => expect(getState().carrier).toMatchObject({ remoteId: '101' })
  },
  async 'the profile is corrupted'({ driver, getState, office, server }) {
    // Read before the fault, because the check expects this old number to stay. The invalid `7`
    // must be ignored, while the valid `last_name` from the same answer must be taken over.
    const { phoneNumber } = getState().user!
    await office.updateDriver({ ...driver, last_name: 'Lee' })
    corruptProfile(server)
    return () => expect(getState().user).toMatchObject({ lastName: 'Lee', phoneNumber })
  },
  async 'a change of the profile is refused'({ dispatch, getState, server }) {
    // Any update that contains `phone_number` is refused as a whole, so `Lee` can reach the
    // backend only in an update without it. The refused number stays on the phone and stays marked
    // as dirty.
    refuse(server, 'update_driver', 'ValidationError', ({ input }) => 'phone_number' in input)
    await dispatch(updateProfile({ phoneNumber: '1', lastName: 'Lee' }))
    return () => {
      expect(server.db.drivers.get(getState().user!.remoteId)).toMatchObject({ last_name: 'Lee' })
      expect(getState().user).toMatchObject({ phoneNumber: '1', dirtyFields: ['phoneNumber'] })
    }
  },
  async 'a new picture is lost'({ dispatch, getState }) {
    const picture = `${files.temporary}/picture.png`
    await files.write(picture, new Uint8Array([1, 2, 3]))
    await dispatch(copyAvatarFromPath(picture))
    // Deletes the app's own copy, not the source picture. The user then refers to a file that
    // doesn't exist, and the sync must clear both the path and its dirty mark.
    await files.delete(getAbsoluteAvatarPath(getState().user!.avatarPath!))
    return () => expect(getState().user).toMatchObject({ avatarPath: null, dirtyFields: [] })
  },
  async 'a change request has no date'({ driver, getState, office, server }) {
    const { date } = getState().dailyLogs.all.at(-2)!
    const ask = (field: string) =>
      office.requestChange({
        ...driver,
        date,
        type: 'EDIT_HEADER_FIELD',
        payload: { field, value: '7' },
      })
    // The requests are made one after the other, so the first is the node that loses its date
    // below. The check then expects exactly the second one on the phone.
    const requests = [await ask('shipping_info'), await ask('trailer_info')]
    corruptResponse(server, 'pending_daily_log_change_requests', ({ viewer }) => {
      viewer.pending_daily_log_change_requests.nodes[0].min_date = null
    })
    return () => expect(getState().changeRequests.all).toMatchObject([{ remoteId: requests[1].id }])
  },
}

// The first sync completes before the fault starts, so the phone begins with full data. The second
// sync must not reject, since that would fail the test before the check of the fault runs.
test.each(Object.entries(faults))('the log is still uploaded if %s', async (_, spoil) => {
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  await dispatch(forceSync(everything))
  const check = await spoil(phone)
  await dispatch(setCurrentDutyStatus(4, true, 'still there', 'Depot'))
  await dispatch(forceSync(everything))
  expect(JSON.stringify(server.db.getLogBook(getState().user!.remoteId!))).toContain('still there')
  await check?.()
})

test.each(['update_daily_logs', 'daily_logs', 'vehicle'])(
  'a driver known to the phone can log in while the backend refuses %s',
  async field => {
    const { dispatch, getState, server } = await startLoggedInPhone()
    // Counted before the login, so that an equal length afterwards shows that a refused request
    // hasn't emptied the logs stored on the phone.
    const { length } = getState().dailyLogs.all
    await dispatch(setCurrentDutyStatus(4, true, 'not sent', 'Depot'))
    const stopFault = refuse(server, field, 'InternalError')
    await dispatch(login(demoDriver))
    expect(getState().dailyLogs.all).toHaveLength(length)
    expect(getState().sync.isSyncing).toBe(false)
    stopFault()
  },
)

test('a request that is never answered holds up neither the log nor a login', async () => {
  const { dispatch, getState, server } = await startLoggedInPhone()
  loseResponse(server, 'pending_daily_log_change_requests')
  await dispatch(setCurrentDutyStatus(4, true, 'still there', 'Depot'))
  // The sync as a whole has to fail, yet the next line requires that the note has reached the
  // backend by then.
  await expect(dispatch(forceSync(everything))).rejects.toMatchObject({ code: 'ConnectionFailed' })
  expect(JSON.stringify(server.db.getLogBook(getState().user!.remoteId!))).toContain('still there')
  // There is nothing to compare here: the test passes if this login resolves, and fails if it
  // throws or hangs until the time limit.
  await dispatch(login(demoDriver))
})

/**
 * A piece of the query for the logs. Refusing and corrupting share it, so that both hit the same
 * request.
 */
const logsQuery = 'since_sequence_no: $'
const refuseLogs = ({ server }: Phone) => refuse(server, logsQuery, 'InternalError')
/**
 * Takes the damage first and the phone later, so that a finished fault can stand in a test table.
 * `spoil` gets the array of the answer itself and has to change it in place.
 */
const corruptLogs =
  (spoil: (nodes: ({ payload: object } | null)[]) => unknown) =>
  ({ server }: Phone) =>
    corruptResponse(server, logsQuery, ({ viewer }) => spoil(viewer.daily_logs.nodes))

/**
 * The last node is today's log. It still arrives here, but without its events, unlike the cases
 * where the whole node is null.
 */
const loseTodaysEvents = corruptLogs(logs =>
  Object.assign(logs.at(-1)!.payload, { eld_events: null }),
)

test.each<[string, (phone: Phone) => () => void]>([
  ["today's events", loseTodaysEvents],
  [
    'the date of a log',
    corruptLogs(logs => Object.assign(logs[2]!.payload, { date: '2024-02-30' })),
  ],
  ["today's log", corruptLogs(logs => logs.splice(-1, 1, null))],
  [
    'one of the logs at first',
    phone => {
      // The fault stops itself during the first answer, so only that one lacks the log. The test
      // calls `stopFault` again later, so stopping twice has to be harmless.
      const stopFault = corruptLogs(logs => {
        logs.splice(2, 1, null)
        stopFault()
      })(phone)
      return stopFault
    },
  ],
  ['the whole profile', ({ server }) => corruptProfile(server)],
  ['any log', refuseLogs],
])(
  'a new phone that does not receive %s lets the driver in, and nothing is lost',
  async (_, spoil) => {
    const phone = await startLoggedInPhone()
    const { server } = phone
    await phone.dispatch(forceSync(everything))
    const { carrier, user } = phone.getState()
    const id = user!.remoteId!
    // The backend is filled only after the first phone has synced, and before the snapshot of
    // events below, which therefore covers the full log book.
    fillLogBook(server, id)
    const getEvents = () => server.db.getLogBook(id).logs.flatMap(log => log.eld_events ?? [])
    const before = getEvents()

    const stopFault = spoil(phone)
    const newPhone = await startPhoneOf(server)
    await logIn(newPhone)
    await newPhone.dispatch(setCurrentDutyStatus(4, true, 'still there', 'Depot'))
    await newPhone.end()

    // Starting again from the same folder makes the phone read what it stored while the logs were
    // incomplete.
    const { dispatch, getState, lines } = await startPhoneOf(server, newPhone.folder)
    // An incomplete log from the backend doesn't count as damage on the phone.
    expect(lines.filter(line => line.includes('cannot read dailyLog'))).toEqual([])
    // The fault may still be active, so this sync is allowed to fail. Only the one after
    // `stopFault` must succeed.
    await dispatch(forceSync(everything)).catch(() => {})
    stopFault()
    await dispatch(forceSync(everything))
    expect(getEvents()).toEqual(expect.arrayContaining(before))
    // Splitting at the note gives two parts if it occurs once. A lost entry would give one part,
    // and a doubled entry three.
    expect(JSON.stringify(getEvents()).split('still there')).toHaveLength(2)
    const { featureFlags, name } = carrier!
    const { dutyCycleType, phoneNumber } = user!
    expect(getState()).toMatchObject({
      carrier: { featureFlags, name },
      dailyLogs: { awaitedDays: [] },
      user: { dutyCycleType, phoneNumber },
    })
  },
)

/** Adds quiet days before the driver's own, so that the backend has as many as a phone requests. */
function fillLogBook({ db }: Phone['server'], id: string) {
  const { logs, ...book } = db.getLogBook(id)
  const first = DailyLog.fromBackend(logs[0])
  // If the log book already has `MaxDaysToSync` logs or more, the length is zero or negative, and
  // `Array.from` returns an empty array.
  const quiet: object[] = Array.from({ length: MaxDaysToSync - logs.length }, (_, index) => {
    // Index 0 gives the offsets -1 and 0, index 1 gives -2 and -1. Each quiet day thus ends where
    // the following one starts, and the last of them meets the driver's first log without a gap.
    const [date, next] = [-index - 1, -index].map(days => LogDate.offset(first.date, days))
    const [startTime, endTime] = [date, next].map(day => LogDate.start(day, first.carrier))
    return first.clone({ date, startTime, endTime, eldEvents: [] }).toBackend()
  })
  // The quiet days were made from the latest to the earliest. They are reversed because the logs
  // must ascend by date; the faults above rely on today's log being the last.
  db.logBooks.save({ ...book, logs: [...quiet.reverse(), ...logs] as typeof logs })
}

const loseToday = corruptLogs(logs => logs.splice(-1, 1, null))

test.each<[string, boolean, (phone: Phone) => () => void]>([
  ['any log, after work elsewhere', true, refuseLogs],
  ['any log, with a change not sent yet', false, refuseLogs],
  ["today's log, after work elsewhere", true, loseToday],
  ["today's log, with a change not sent yet", false, loseToday],
])('a driver who comes back can keep recording without %s', async (_, wasElsewhere, spoil) => {
  const phone = await startLoggedInPhone()
  const { dispatch, folder, server } = phone
  await dispatch(forceSync(everything))
  // In both cases the phone lacks something when the driver returns. Either the backend has an
  // entry that this phone has never seen, or the phone has one that it wasn't told to sync before
  // it ended.
  if (wasElsewhere) {
    await dispatch(markUserAsLoggedOut())
    const other = await startPhoneOf(server)
    await logIn(other)
    await workIn(other, 'PL-1')
    await other.dispatch(markUserAsLoggedOut())
  } else {
    await workIn(phone, 'PL-1')
    await dispatch(continueLogoutAfterFailure())
  }
  await phone.end()

  const stopFault = spoil(phone)
  const back = await startPhoneOf(server, folder)
  await logIn(back)
  await workIn(back, 'PL-2')
  await back.end()
  // No login follows this restart, so PL-3 is recorded with the session and logs that the phone
  // restored from its folder.
  const restarted = await startPhoneOf(server, folder)
  await restarted.dispatch(forceSync(everything)).catch(() => {})
  await workIn(restarted, 'PL-3')
  stopFault()
  await restarted.dispatch(forceSync(everything))

  const { dailyLogs, user } = restarted.getState()
  const kept = server.db.getLogBook(user!.remoteId!).logs.map(log => DailyLog.fromBackend(log))
  const trucks = ['PL-1', 'PL-2', 'PL-3']
  // The comparison is exact: three entries, in the order of recording, each with its own truck.
  // The backend's logs have to pass the same comparison.
  expect(getTrucks(dailyLogs.all)).toEqual(trucks.map(name => [name, name]))
  expect(getTrucks(kept)).toEqual(trucks.map(name => [name, name]))
})

test('an entry keeps its truck if the logs arrive later', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, folder, server } = phone
  await dispatch(forceSync(everything))
  await workIn(phone, 'PL-1')
  await dispatch(continueLogoutAfterFailure())
  await phone.end()
  const other = await startPhoneOf(server)
  await logIn(other)
  await workIn(other, 'PL-2')
  await other.dispatch(markUserAsLoggedOut())

  const stopFault = refuseLogs(phone)
  const back = await startPhoneOf(server, folder)
  await logIn(back)
  // No vehicle is passed, so the entry has to use the truck that this phone had last, PL-1,
  // although the driver has used PL-2 elsewhere since. The note starts with `PL-`, so `getTrucks`
  // includes it.
  await back.dispatch(setCurrentDutyStatus(4, true, 'PL-1 again', 'Depot'))
  stopFault()
  await back.dispatch(forceSync(everything))
  // Both phones had given their truck the same ID.
  expect(back.lines.filter(line => line.includes('failed to apply'))).toEqual([])
  expect(getTrucks(back.getState().dailyLogs.all)).toEqual([
    ['PL-1', 'PL-1'],
    ['PL-2', 'PL-2'],
    ['PL-1 again', 'PL-1'],
  ])
})

test.each([
  ['any log', refuseLogs],
  ["today's events", loseTodaysEvents],
])('a new phone that logs in without %s ends up with the right log', async (_, spoil) => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, office, server } = phone
  const trucks = Array.from({ length: 10 }, (_, index) => `PL-${index}`)
  for (const truck of trucks.slice(0, 8)) await workIn(phone, truck)
  await dispatch(forceSync(everything))
  // Read right after the eight entries are synced, so the highest sequence number belongs to the
  // entry for PL-7, which the office then asks to correct.
  const { date, maxEldSequenceNo: sequence_no } = phone.getState().dailyLogs.today!
  const eld_event = { sequence_no, event_code: 1, annotation: 'PL-7 corrected' }
  await office.requestChange({ ...driver, date, type: 'EDIT_ELD_EVENT', payload: { eld_event } })

  const stopFault = spoil(phone)
  const newPhone = await startPhoneOf(server)
  await logIn(newPhone)
  for (const truck of trucks.slice(8)) await workIn(newPhone, truck)
  // Kept from before the logs arrive. Merging them must not replace these vehicles, as the last
  // checks show.
  const { vehicles } = newPhone.getState().dailyLogs.today!
  await newPhone.dispatch(forceSync(everything)).catch(() => {})
  stopFault()
  await newPhone.dispatch(forceSync(everything))
  await newPhone.dispatch(forceSync(everything))
  const [request] = newPhone.getState().changeRequests.all
  await newPhone.dispatch(processChangeRequest({ request, status: 'ACCEPTED' }))
  await newPhone.dispatch(forceSync(everything))

  const { id } = findDemoDriver(server.db)
  const events = (await server.db.readAppended(`dailyLogEvents-${id}`)) as object[]
  // Replays the events that the backend has collected, starting from no logs. The result equals
  // the phone's log only if every event was uploaded and in a usable order; the two IDs are set to
  // null for the comparison.
  const rebuilt = events
    .map(event => Model.deserialize(event, DailyLogEvent))
    .reduce<readonly DailyLog[]>(dailyLogReducer, [])
  const { today } = newPhone.getState().dailyLogs
  expect(rebuilt.at(-1)).toEqual(today!.clone({ id: null, userId: null }))
  const expected = trucks.map(name => [name, name])
  // The corrected entry is inserted at index 8, right after the original PL-7 at index 7, which
  // makes eleven pairs. The original is still expected because `getTrucks` reads all events, not
  // just the active ones.
  expect(getTrucks([today!])).toEqual(expected.toSpliced(8, 0, ['PL-7 corrected', 'PL-7']))
  // The log refers to the driver's current truck by its ID.
  expect(today!.vehicles).toEqual(expect.arrayContaining([...vehicles]))
  expect(today!.violations).toEqual([])
})

test("an entry on a new phone appears once if all logs arrive except today's", async () => {
  const phone = await startLoggedInPhone()
  const stopFault = refuseLogs(phone)
  const newPhone = await startPhoneOf(phone.server)
  await logIn(newPhone)
  await workIn(newPhone, 'PL-1')
  stopFault()
  loseToday(phone)
  await newPhone.dispatch(forceSync(everything))
  const { all } = newPhone.getState().dailyLogs
  // Shows that the other days did arrive. Without this, a phone that had received no logs at all
  // would pass the next check as well.
  expect(all.length).toBeGreaterThan(1)
  expect(getTrucks(all)).toEqual([['PL-1', 'PL-1']])
})

test('unidentified driving found before the logs arrive can still be assumed', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, folder, server } = phone
  await dispatch(forceSync(everything))
  await dispatch(markUserAsLoggedOut())
  await phone.end()
  const other = await startPhoneOf(server)
  await logIn(other)
  await workIn(other, 'PL-1')
  await other.dispatch(markUserAsLoggedOut())

  const stopFault = refuseLogs(phone)
  const back = await startPhoneOf(server, folder)
  await logIn(back)
  const now = Temporal.Now.instant()
  const eldEvents = [dutyStatus(3, now.subtract({ minutes: 30 })), dutyStatus(4, now)]
  const payload = new AssignLocalEldEvents.Payload({ eldEvents })
  await back.dispatch(addLocalUnidentifiedEvents([new AssignLocalEldEvents({ payload })]))
  stopFault()
  await back.dispatch(forceSync(everything))
  const [request] = back.getState().changeRequests.all
  await back.dispatch(processChangeRequest({ request, status: 'ACCEPTED' }))
  // Collects the events of all days, because the one from 30 minutes ago belongs to yesterday's
  // log if the test runs shortly after midnight.
  const active = back.getState().dailyLogs.all.flatMap(log => log.activeEldEvents)
  const { AssumedFromUD } = EventRecordOrigin
  const assumed = active.filter(event => event.eventRecordOrigin === AssumedFromUD)
  expect(assumed).toHaveLength(2)
})

test('a drive continues after a login, even if another phone ended it before', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, folder, server } = phone
  await dispatch(forceSync(everything))
  await dispatch(setCurrentDutyStatus(3, true, 'driving', 'Depot'))
  await dispatch(markUserAsLoggedOut())
  await phone.end()
  const other = await startPhoneOf(server)
  await logIn(other)
  await workIn(other, 'PL-1')
  await other.dispatch(markUserAsLoggedOut())

  const stopFault = refuseLogs(phone)
  const back = await startPhoneOf(server, folder)
  await logIn(back)
  stopFault()
  await back.dispatch(forceSync(everything))
  const { all, today } = back.getState().dailyLogs
  // The note `driving` doesn't start with `PL-`, so only the other phone's entry is listed. That
  // entry is later than the drive, yet the current status must be 3 again.
  expect(getTrucks(all)).toEqual([['PL-1', 'PL-1']])
  expect(today!.currentDutyStatus).toBe(3)
})

/** Records a status in a truck. Its note is the truck's number. */
function workIn({ dispatch }: Pick<Phone, 'dispatch'>, truck: string) {
  // Makes a new vehicle on each call, even for a number that was used before.
  const vehicle = new Vehicle({ cmvPowerUnitNumber: truck })
  const choice = { vehicleType: SelectedVehicleTypes.Searched, vehicle }
  return dispatch(setCurrentDutyStatus(4, true, truck, 'Depot', null, choice))
}

/** Returns the note of each status from `workIn`, and the truck that the log has for it. */
const getTrucks = (logs: readonly DailyLog[]) =>
  logs.flatMap(log =>
    log.eldEvents
      .filter(({ annotation }) => annotation?.startsWith('PL-'))
      .map(({ annotation, vehicleInstanceId }) => {
        // Looks the truck up in the log that holds the entry. If that log doesn't have it, the
        // pair ends in undefined, and the comparison shows which note has lost its truck.
        const vehicle = log.getVehicleByInstanceId(vehicleInstanceId)
        return [annotation, vehicle?.vehiclePowerUnitNumber]
      }),
  )
