/*
 * Runs the actions that write duty statuses, use types and certifications into the logs, and
 * checks the resulting events and the announced action types. The cases share a helper that opens
 * a log book with one empty log for a fixed day. Status changes get explicit times, so they can
 * also arrive late or fall on the next day. The last test needs no book, because it calls the
 * location reducer directly.
 */
import { loadDailyLog, maybeCreateDailyLog, updateDailyLogs } from 'app/actions/dailyLog'
import { setVehicle } from 'app/actions/vehicle'
import { DutyStatusError } from 'app/models/log/DutyStatusError'
import { Device, ELDEvents, Vehicle } from 'app/models/ModelRegistry'
import { eldReducer } from 'app/reducers/eld'
import type { ActionContext, AsyncAction, State } from 'app/types'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test } from 'vitest'
import {
  certifyDailyLog,
  setCurrentDutyStatus,
  setCurrentUseType,
  setDutyStatusAt,
  UPDATE_ELD_LOCATION,
} from '.'

const date = '2024-03-05'
const at = (time: string) => Temporal.Instant.from(`${date}T${time}-06:00`)

async function openWithLog() {
  const book = await openLogBook()
  await book.dispatch(maybeCreateDailyLog(date))
  // The array is emptied in place, because the book still holds it. The tests then count only
  // their own actions, not those that created the log.
  book.actionTypes.length = 0
  const setStatus = (code: number, time: string, location: string | null = null) =>
    book.dispatch(setCurrentDutyStatus(code, true, null, location, at(time)))
  return { ...book, setStatus }
}

test('duty status changes survive a restart', async () => {
  const { dispatch, setStatus, getLogs, rebuildLogs, actionTypes } = await openWithLog()
  await setStatus(4, '08:00')
  await setStatus(3, '08:30')
  await setStatus(1, '17:00')
  expect(actionTypes.filter(type => type === 'eld/NEW_DUTY_STATUS')).toHaveLength(3)
  const logs = getLogs()
  expect(logs[0].eldEvents.map(event => event.eventCode)).toEqual([4, 3, 1])
  expect(await rebuildLogs()).toEqual(logs)
  await dispatch(loadDailyLog())
  expect(getLogs()).toEqual(logs)
})

test("a driver can't end driving while the module reports that the truck is moving", async () => {
  const { db, dispatch, getState, setStatus, getLogs } = await openWithLog()
  await setStatus(3, '08:00')
  // Runs an action as if a module were connected and the truck moving, but only in the context
  // passed to it. The book's own state keeps its device and vehicle, so `setStatus` is not blocked
  // in between.
  const attempt = (action: AsyncAction, changes: Partial<State['device']> = {}) => {
    const device = { ...getState().device, connectedTo: new Device(), ...changes }
    const vehicle = new Vehicle({ isInMotion: true })
    const context = { db, dispatch, getState: () => ({ ...getState(), device, vehicle }) }
    return action(context as ActionContext)
  }
  const stop = (byDriver: boolean, time: string) =>
    setCurrentDutyStatus(1, byDriver, null, null, at(time))
  const refusal = {
    code: DutyStatusError.VehicleInMotion,
    message: 'You cannot change your current duty status when the vehicle is in motion.',
  }
  await expect(attempt(stop(true, '09:00'))).rejects.toMatchObject(refusal)
  await expect(attempt(setCurrentUseType(1, null, true))).rejects.toMatchObject(refusal)
  expect(getLogs()[0].eldEvents).toHaveLength(1)

  // While the module is syncing, the driver may end driving even though the truck is reported as
  // moving.
  await attempt(stop(true, '09:00'), { isSyncing: true })
  await setStatus(3, '10:00')
  // The block applies only to the driver. A change that doesn't come from the driver still ends
  // the driving.
  await attempt(stop(false, '11:00'))
  expect(getLogs()[0].eldEvents.map(event => event.eventCode)).toEqual([3, 1, 3, 1])
})

test('a change goes into the log of its day, which is created if necessary', async () => {
  const { dispatch, getLogs } = await openWithLog()
  const vehicle = new Vehicle({ vin: 'VIN' })
  // This is 00:04 of March 6, so the change needs a second log.
  const nextDay = at('23:59').add({ minutes: 5 })
  const choice = { vehicleType: 'searched', vehicle } as const
  await dispatch(setCurrentDutyStatus(4, true, null, null, nextDay, choice))
  dispatch(setVehicle(vehicle.clone({ instanceId: getLogs()[1].currentVehicleInstanceId })))
  // The module's record of the driving arrives late.
  await dispatch(setCurrentDutyStatus(3, false, null, null, at('23:59')))
  // The late driving goes into the first day, and also becomes the status with which the second
  // day starts.
  expect(getLogs()).toMatchObject([
    { eldEvents: [{ eventCode: 3 }], currentVehicle: { vehicleVin: '-VIN' } },
    { eldEvents: [{ eventCode: 4 }], initialDutyStatus: 3 },
  ])
})

test('events record the location and its source', async () => {
  const { dispatch, setStatus, getLogs } = await openWithLog()
  const place = { locationDescription: '6mi N TX Austin', kmSinceLastFix: 10 }
  await setStatus(4, '08:00')
  dispatch({ type: UPDATE_ELD_LOCATION, latitude: 30.1, longitude: -97, ...place })
  await setStatus(1, '09:00')
  await setStatus(4, '10:00', 'Depot')
  await dispatch(
    updateDailyLogs(updater => {
      // This is in force from 10:30 on. It sets the indicator of the later statuses, and the
      // latitude for the manual place 'Depot' becomes 'E' instead of 'M'.
      const malfunction = new ELDEvents.Malfunction({
        eventCode: 1,
        eventDateTime: at('10:30'),
        eventRecordOrigin: 1,
        malfunctionDiagnosticCode: 'L',
      })
      updater.addEldEvent(date, malfunction)
    }),
  )
  await setStatus(1, '11:00', 'Depot')
  await setStatus(4, '12:00', '')
  const events = getLogs()[0].eldEvents.filter(event => event.eventType === 1)
  // Before the first position, the latitude is 'X'. A manual place takes precedence over a known
  // position, so 'Depot' comes without coordinates.
  expect(events.map(event => [event.latitude, event.locationDescription])).toEqual([
    ['X', null],
    [30.1, '6mi N TX Austin'],
    ['M', 'Depot'],
    ['E', 'Depot'],
    [30.1, '6mi N TX Austin'],
  ])
  // The update gives kilometers, but the event holds miles: 10 * 0.621371.
  expect(events[1].dxSinceLastFix).toBeCloseTo(6.21371)
  expect(events.map(event => event.malfunctionIndicatorStatus)).toEqual([
    false,
    false,
    false,
    true,
    true,
  ])
})

test('a use type change is recorded just before its duty status', async () => {
  const { dispatch, getLogs, actionTypes } = await openWithLog()
  const vehicle = new Vehicle({ tripVehicleMiles: 12, vehicleMiles: 1012 })
  dispatch(setVehicle(vehicle))
  await dispatch(setCurrentUseType(2, 4, true, 'Yard', null, at('08:00')))
  await dispatch(setCurrentUseType(0, 4, true, null, null, at('09:00')))
  const events = getLogs()[0].eldEvents
  // Each status comes 100 ms after its use type, so the times alone fix the order of the two.
  expect(events.map(event => [event.eventType, event.eventCode, event.eventDateTime])).toEqual([
    [3, 2, at('08:00')],
    [1, 4, at('08:00:00.100')],
    [3, 0, at('09:00')],
    [1, 4, at('09:00:00.100')],
  ])
  expect(events.map(event => event.totalVehicleMiles)).toEqual([null, 1012, null, 1012])
  // The second change writes a status event too, but doesn't announce it: the status was already
  // 4.
  expect(actionTypes.filter(type => type.startsWith('eld/'))).toEqual([
    'eld/NEW_USE_TYPE',
    'eld/NEW_DUTY_STATUS',
    'eld/NEW_USE_TYPE',
  ])
})

test('an automatic status with an annotation is only an inactive placeholder', async () => {
  const { dispatch, getLogs, actionTypes } = await openWithLog()
  await dispatch(setDutyStatusAt(3, at('08:00'), getLogs()[0], null, null, 'PC'))
  expect(getLogs()[0]).toMatchObject({ currentDutyStatus: 1, eldEvents: [{ annotation: 'PC' }] })
  expect(actionTypes.at(-1)).toBe('eld/NEW_INACTIVE_DUTY_STATUS')
})

test('driving before a later status change is recorded only once', async () => {
  const { dispatch, setStatus, getLogs } = await openWithLog()
  await setStatus(4, '11:05')
  // The driving from 08:20 is placed before the status of 11:05. At 08:21 it is already in force,
  // so the second call adds nothing.
  for (const time of ['08:20', '08:21'])
    await dispatch(setDutyStatusAt(3, at(time), getLogs()[0], null))
  expect(getLogs()[0].eldEvents.map(event => event.eventCode)).toEqual([3, 4])
})

test('certifications are counted up to nine', async () => {
  const { dispatch, getLogs } = await openWithLog()
  const vehicle = new Vehicle({ vin: 'VIN' })
  for (let i = 0; i < 11; i++) {
    await dispatch(certifyDailyLog(date, 'image', { vehicleType: 'connected', vehicle }))
  }
  const { eldEvents, isSigned } = getLogs()[0]
  expect(isSigned).toBe(true)
  // The code is the number of earlier certifications plus one, but at most 9. The tenth and
  // eleventh find 9 and 10 earlier ones, so both get 9.
  expect(eldEvents.map(event => event.eventCode)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 9, 9])
})

// In the second row, 'NW' also has two capital letters, but it is a direction and must not be
// taken for the state.
test.each([
  ['TX Austin', 'TX'],
  ['12mi NW NM Santa Fe', 'NM'],
  ['Somewhere', ''],
  [null, ''],
])('the jurisdiction of %s is "%s"', (locationDescription, jurisdiction) => {
  const before = eldReducer(undefined, { type: '' })
  const located = eldReducer(before, { type: UPDATE_ELD_LOCATION, locationDescription } as never)
  // This update has no description, so the jurisdiction from the one before must survive. The
  // latitude was never set and keeps its initial 'X'.
  const moved = eldReducer(located, { type: UPDATE_ELD_LOCATION, kmSinceLastFix: 3 } as never)
  expect(moved).toMatchObject({
    currentJurisdiction: jurisdiction,
    latitude: 'X',
    kmSinceLastFix: 3,
  })
})
