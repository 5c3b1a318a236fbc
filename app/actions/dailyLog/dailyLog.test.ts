/*
 * Exercises the life of the daily logs through the store: creating, loading, rotating and
 * migrating them, and adding logins, vehicles and profile changes. The tests dispatch the public
 * actions and then look at the logs in the store and at the number of events, which shows whether
 * an action recorded something twice. Several tests set the clock or change stored rows directly
 * to reach states that the actions alone don't produce.
 */
import { SET_CARRIER, SET_USER } from 'app/actions/profile/types'
import { setVehicle } from 'app/actions/vehicle'
import { Device, ELDEvents, Vehicle } from 'app/models/ModelRegistry'
import { saveDailyLog } from 'app/services/localStorage/dailyLogs'
import { startClock } from 'simulation/testing/clock'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test, vi } from 'vitest'
import {
  addCurrentVehicle,
  addEldEvent,
  disconnectCurrentVehicle,
  loadDailyLog,
  markUserLogin,
  markUserLogout,
  maybeCreateDailyLog,
  maybeMigrateDailyLogs,
  maybeRotateDailyLog,
  setLogs,
  syncUserProfile,
} from '.'

const date = '2024-03-05'

/**
 * The fixed offset is Chicago's winter time, which applies on `date`.
 */
const dutyStatus = (eventCode: number, time = '08:00') =>
  new ELDEvents.DutyStatusChange({
    eventCode,
    eventDateTime: Temporal.Instant.from(`${date}T${time}-06:00`),
    eventRecordOrigin: 1,
  })

/**
 * Creating the log is itself an event, so the counts below start from 1.
 */
async function openWithLog() {
  const book = await openLogBook()
  await book.dispatch(maybeCreateDailyLog(date))
  return book
}

test('a driver without logs still has none after loading', async () => {
  const { dispatch, getState } = await openLogBook()
  await dispatch(loadDailyLog())
  expect(getState().dailyLogs).toMatchObject({ today: null, all: [], maxSequenceNo: 0 })
})

test('a change made while the logs are being loaded is not lost', async () => {
  const { db, dispatch, getState, getLogs } = await openWithLog()
  // Stores the log before any duty status is added, so the row is older than the events. Loading
  // must apply the later events to it.
  await db.dispatch(saveDailyLog(getLogs()[0]))
  await dispatch(addEldEvent(dutyStatus(4), date))
  // The calls are started together on purpose. A load that put an older state into the store would
  // drop a status or reuse a number.
  await Promise.all([
    dispatch(loadDailyLog()),
    dispatch(addEldEvent(dutyStatus(3, '09:00'), date)),
    dispatch(loadDailyLog()),
    dispatch(addEldEvent(dutyStatus(1, '10:00'), date)),
  ])
  // One event for creating the log and three for the statuses.
  expect(getState().dailyLogs.maxSequenceNo).toBe(4)
  expect(getLogs()[0].eldEvents.map(event => event.eventCode)).toEqual([4, 3, 1])
})

test('the connected vehicle gets an entry in the log and keeps readings made in the meantime', async () => {
  const { dispatch, getState, getLogs } = await openWithLog()
  const connectedAt = Temporal.Instant.from('2024-03-05T14:00:00Z')
  const device = {
    ...getState().device,
    connectedTo: new Device({ serialNumber: '9', connectedAt }),
  }
  const vehicle = new Vehicle({ id: 5, vin: 'VIN', vehicleMiles: 100 })
  // The store has no vehicle yet. The next call has one, but its device isn't connected.
  await expect(dispatch(addCurrentVehicle(getState()))).rejects.toThrow('no current vehicle')
  const disconnected = addCurrentVehicle({ vehicle, device: getState().device })
  await expect(dispatch(disconnected)).rejects.toThrow('no connected device')

  dispatch(setVehicle(vehicle))
  // Not awaited, so that the reading of 101 arrives while the entry is being added.
  const added = dispatch(addCurrentVehicle({ vehicle, device }))
  dispatch(setVehicle(vehicle.clone({ vehicleMiles: 101 })))
  await added
  // The instance ID must be merged into the current vehicle. Storing the vehicle that was passed
  // in would bring back the reading of 100.
  expect(getState().vehicle).toMatchObject({ vehicleMiles: 101, instanceId: `${date}:1` })

  const connectionEndTime = connectedAt.add({ hours: 1 })
  await dispatch(disconnectCurrentVehicle(connectionEndTime, getState().vehicle!))
  // The log keeps 100, the reading with which the vehicle was added.
  expect(getLogs()[0].vehicles).toMatchObject([
    {
      vehicleVin: 'VIN',
      loggerSerialNumber: '9',
      initialTotalVehicleMiles: 100,
      connectionEndTime,
    },
  ])
})

test("today's log records the login and follows the driver's profile", async () => {
  startClock(`${date}T08:00-06:00`)
  const { dispatch, getState, getLogs, getEvents } = await openWithLog()
  await dispatch(markUserLogin())
  expect(getLogs()[0].eldEvents).toMatchObject([{ eventType: 5, eventCode: 1 }])

  const { user, carrier } = getState()
  dispatch({ type: SET_USER, user: user!.clone({ lastName: 'Gray' }) })
  dispatch({ type: SET_CARRIER, carrier: carrier!.clone({ city: 'Waco', timezone: 'UTC' }) })
  await dispatch(syncUserProfile())
  await dispatch(syncUserProfile())
  // The name and city follow the profile, but the log's time zone stays, since it decides when the
  // log's day starts and ends.
  expect(getLogs()[0]).toMatchObject({
    driver: { lastName: 'Gray' },
    carrier: { city: 'Waco', timezone: 'America/Chicago' },
  })
  // Creating the log, the login and one edit of the header. The second sync finds no difference
  // and adds nothing.
  expect(await getEvents()).toHaveLength(3)

  // The phone has slept past midnight.
  vi.setSystemTime('2024-03-06T07:00-06:00')
  dispatch({ type: SET_USER, user: user!.clone({ lastName: 'Pike' }) })
  await dispatch(syncUserProfile())
  await dispatch(markUserLogout())
  // The new day's log starts with the new name, and the finished one keeps the old name.
  expect(getLogs().map(log => log.driver.lastName)).toEqual(['Gray', 'Pike'])
  expect(getLogs().map(log => log.eldEvents.map(event => event.eventCode))).toEqual([[1], [2]])
})

test('a signed log stays signed if the clock is days behind', async () => {
  startClock('2024-03-07T08:00-06:00')
  const { dispatch, getLogs } = await openWithLog()
  const values = { eventCode: 1, eventDateTime: Temporal.Now.instant(), eventRecordOrigin: 2 }
  await dispatch(addEldEvent(new ELDEvents.DriverCertification(values), date))
  await dispatch(maybeCreateDailyLog('2024-03-07'))
  await dispatch(addEldEvent(new ELDEvents.DutyStatusChange(values), '2024-03-07'))
  // The first time is within the signed log's day, and the second is before both logs.
  for (const now of ['2024-03-05T07:00-06:00', '2024-03-04T07:00-06:00']) {
    vi.setSystemTime(now)
    await dispatch(markUserLogin())
    await dispatch(markUserLogout())
  }
  expect(getLogs().map(log => log.isSigned)).toEqual([true, false])
  // Both logins and logouts go to the newest log, after its duty status, so the signed log gets no
  // event.
  expect(getLogs()[1].eldEvents.map(event => event.eventCode)).toEqual([1, 1, 2, 1, 2])
})

test("overlapping logs from two phones don't keep the driver out", async () => {
  startClock('2024-03-05T19:00-06:00')
  const { dispatch, getLogs } = await openWithLog()
  await dispatch(maybeCreateDailyLog('2024-03-06'))
  const [first, second] = getLogs()
  // This is 18:00 on March 5 in Chicago, so the second log begins before the first one's day is
  // over. The current time, 19:00, is in both.
  const startTime = Temporal.Instant.from('2024-03-06T00:00Z')
  // The second round makes the log end where it starts, so it contains no time at all.
  for (const endTime of [second.endTime, startTime]) {
    dispatch(setLogs([first, second.clone({ startTime, endTime })]))
    await dispatch(maybeRotateDailyLog())
    expect(getLogs()).toHaveLength(2)
  }
})

test('logs that lack the duty statuses before them get these once', async () => {
  const { db, dispatch, getState, getLogs, getEvents } = await openWithLog()
  await dispatch(addEldEvent(dutyStatus(4), date))
  await dispatch(maybeCreateDailyLog('2024-03-06'))
  // Rows are needed for the update to have something to change. They are saved after the events,
  // so loading takes the history from them.
  await db.dispatch(async tx => {
    for (const log of getLogs()) await tx.dispatch(saveDailyLog(log))
    await tx.executeSql('UPDATE dailyLog SET initialDSHistory = NULL')
  })
  await dispatch(loadDailyLog())
  await dispatch(maybeMigrateDailyLogs())
  // Two logs and a duty status. The migration has added nothing yet.
  expect(await getEvents()).toHaveLength(3)

  const user = getState().user!.clone({ minDailyLogSyncDate: '2024-03-06' })
  dispatch({ type: SET_USER, user })
  await dispatch(maybeMigrateDailyLogs())
  await dispatch(maybeMigrateDailyLogs())
  // Only the first of the two runs adds an event. The second log gets the status that was in
  // effect before it, and the first log has no earlier one to take.
  expect(await getEvents()).toHaveLength(4)
  expect(getLogs().map(log => log.initialDSHistory?.blocks[0]?.dutyStatus)).toEqual([undefined, 4])
})
