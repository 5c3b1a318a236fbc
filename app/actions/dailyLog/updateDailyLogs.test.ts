/*
 * Runs updates against a store and a database and compares three things afterwards: the logs in
 * the store, the stored events and the types of the dispatched actions. Each test starts from a
 * log book with one day, whose creation has already taken event number 1, so that the first event
 * a test adds gets number 2. An update is expected to reach the database as a whole or not at all,
 * and the store only after that.
 */
import { USER_RESET } from 'app/actions/profile/types'
import { actionType } from 'app/core/store'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { ChangeRequests, DailyLogEvents, ELDEvents, Vehicle } from 'app/models/ModelRegistry'
import { getChangeRequestById } from 'app/services/localStorage/changeRequests'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test } from 'vitest'
import { updateDailyLogs } from '.'

const date = '2024-03-05'

const dutyStatus = (eventCode: number, time = '08:00') =>
  new ELDEvents.DutyStatusChange({
    eventCode,
    eventDateTime: Temporal.Instant.from(`${date}T${time}-06:00`),
    eventRecordOrigin: 2,
    vehicleInstanceId: null,
  })

async function openWithLog() {
  const book = await openLogBook()
  await book.dispatch(updateDailyLogs(updater => updater.createDailyLog(date)))
  // Emptied in place, because the tests take this same array from the book. Otherwise the actions
  // of the creation would come first in their lists.
  book.actionTypes.length = 0
  return book
}

test('changes are numbered and stored before they appear in the store', async () => {
  const { dispatch, getState, getLogs, getEvents, actionTypes } = await openWithLog()
  const result = await dispatch(
    updateDailyLogs(updater => {
      updater.addSuccessAction({ type: actionType('first') })
      // Reads the logs only when it runs. That it finds 2 events shows that the store has the new
      // logs before the success actions begin.
      updater.addSuccessAction(() =>
        dispatch({ type: actionType(`${getLogs()[0].eldEvents.length} events`) }),
      )
      updater.addEldEvent(date, dutyStatus(4))
      updater.editHeaderFields(date, { shippingInfo: 'Bill 7' })
      updater.addEldEvent(date, dutyStatus(3, '09:00'))
      // Inside the update, the updater already sees its own changes, while the store still has the
      // status from before.
      expect(updater.getDailyLogForDate(date).currentDutyStatus).toBe(3)
      expect(getLogs()[0].currentDutyStatus).toBe(1)
      return 'result'
    }),
  )
  await dispatch(updateDailyLogs(updater => updater.addEldEvent(date, dutyStatus(1, '10:00'))))

  expect(result).toBe('result')
  // Cut off after four, because the second update adds its own actions to the list.
  expect(actionTypes.slice(0, 4)).toEqual([
    'dailyLog/SET_LOGS',
    'sync/ADD_SYNC_RESOURCES',
    'first',
    '2 events',
  ])
  // The header edit takes a daily log event number but no ELD number: creation, three changes and
  // one more make 5, of which 3 are ELD events.
  expect(getState().dailyLogs).toMatchObject({ maxSequenceNo: 5, maxEldSequenceNo: 3 })
  expect(getLogs()[0].eldEvents.map(event => event.sequenceNo)).toEqual([1, 2, 3])
  expect((await getEvents()).map(event => [event.sequenceNo, event.type])).toEqual([
    [1, 'INIT_LOG'],
    [2, 'ADD_ELD_EVENT'],
    [3, 'EDIT_HEADER_FIELDS'],
    [4, 'ADD_ELD_EVENT'],
    [5, 'ADD_ELD_EVENT'],
  ])
})

test('a failed update keeps none of its changes', async () => {
  const { dispatch, getState, getEvents, actionTypes } = await openWithLog()
  const before = getState().dailyLogs
  const update = updateDailyLogs(updater => {
    updater.addSuccessAction({ type: actionType('never') })
    updater.addEldEvent(date, dutyStatus(4))
    // There is no log for this day, so this throws after a valid change has been made; that one
    // must vanish with it.
    updater.addEldEvent('2024-03-09', dutyStatus(3))
  })
  await expect(dispatch(update)).rejects.toThrow('cannot add eld events on a missing day')
  // The very same object, not just an equal one: the store was never touched.
  expect(getState().dailyLogs).toBe(before)
  expect(actionTypes).toEqual([])
  expect(await getEvents()).toHaveLength(1)
  await dispatch(updateDailyLogs(updater => updater.addEldEvent(date, dutyStatus(4))))
  // The failed update has used up no number: after the creation's 1 comes 2.
  expect(getState().dailyLogs.maxSequenceNo).toBe(2)
})

test('an update without changes uploads nothing, but dispatches its actions', async () => {
  const { dispatch, actionTypes } = await openWithLog()
  await dispatch(updateDailyLogs(updater => updater.addSuccessAction({ type: actionType('done') })))
  // The complete list, so neither new logs nor anything to sync was dispatched.
  expect(actionTypes).toEqual(['done'])
})

test('a failure after the commit reaches the caller, but the change stays', async () => {
  const { dispatch, getLogs, getEvents, actionTypes } = await openWithLog()
  const update = updateDailyLogs(updater => {
    updater.addEldEvent(date, dutyStatus(4))
    // Runs when the event is already stored, so its error can't undo the change. The rejection
    // therefore doesn't mean that nothing was saved, and the actions queued behind it are skipped.
    updater.addSuccessAction(() => {
      throw new Error('no such screen')
    })
    updater.addSuccessAction({ type: actionType('never') })
  })
  await expect(dispatch(update)).rejects.toThrow('no such screen')
  expect(getLogs()[0].currentDutyStatus).toBe(4)
  expect(await getEvents()).toHaveLength(2)
  expect(actionTypes).not.toContain('never')
})

test('a change stays out of the store if the driver has logged out in the meantime', async () => {
  const { dispatch, getLogs, getEvents } = await openWithLog()
  await dispatch(
    updateDailyLogs(updater => {
      updater.addEldEvent(date, dutyStatus(4))
      // Resets the user while the update is still being made, before its result could reach the
      // store. The event is stored all the same, as number 2, but the store stays empty.
      dispatch({ type: USER_RESET })
    }),
  )
  expect(getLogs()).toEqual([])
  expect(await getEvents()).toHaveLength(2)
})

test('a change request is stored with the events that carry it out', async () => {
  const { db, dispatch, getEvents, actionTypes } = await openWithLog()
  const request = new ChangeRequests.EditHeaderFields({
    userId: 1,
    remoteId: 'request',
    date,
    status: ChangeRequestStatus.ACCEPTED,
    payload: new ChangeRequests.EditHeaderFields.Payload(),
  })
  const { AddUser, CloseChangeRequest } = DailyLogEvents
  const close = new CloseChangeRequest({ date, payload: new CloseChangeRequest.Payload() })

  // An accepted request without an event to carry it out is refused.
  const closeWithout = updateDailyLogs(updater => updater.updateChangeRequest(request))
  await expect(dispatch(closeWithout)).rejects.toThrow('but found no event')
  const addUnmarked = updateDailyLogs(updater => {
    const pending = request.clone({ status: ChangeRequestStatus.PENDING })
    // The event lacks the id of the request, which is refused even while the request is pending.
    updater.updateChangeRequest(pending, [new AddUser({ date, payload: new AddUser.Payload() })])
  })
  await expect(dispatch(addUnmarked)).rejects.toThrow('must have changeRequestId=request')
  expect(await getEvents()).toHaveLength(1)

  await dispatch(
    updateDailyLogs(updater => {
      // `close` was made without an id; the stored event has this one, so it must be set before
      // the events are passed on.
      updater.changeRequestId = 'request'
      updater.updateChangeRequest(request, [close])
      updater.addSuccessAction({ type: actionType('done') })
    }),
  )
  // The request's own action comes after `done`, although it was updated before `done` was queued.
  expect(actionTypes.slice(-2)).toEqual(['done', 'changeRequest/UPDATE_CHANGE_REQUEST'])
  expect(await db.dispatch(getChangeRequestById(1))).toMatchObject({ status: 'ACCEPTED' })
  expect((await getEvents()).at(-1)).toMatchObject({ changeRequestId: 'request' })
})

test('the chosen vehicle gets an entry in the log, unless it already has one', async () => {
  const { dispatch, getLogs } = await openWithLog()
  const truck = new Vehicle({ remoteId: 'truck', vin: 'VIN', cmvPowerUnitNumber: '7' })
  const ids = await dispatch(
    updateDailyLogs(updater => {
      // Bound to the updater, which the method needs as `this`, and to the date.
      const choose = updater.getOrCreateVehicleInstanceId.bind(updater, date)
      const first = choose('connected', truck)
      // Taken from the updater, because the store doesn't have the new entry yet.
      const entry = updater.getDailyLogForDate(date).vehicles[0]
      return [
        first,
        choose('connected', truck.clone({ instanceId: first })),
        choose('searched', truck),
        choose('searched', truck.clone({ vin: '-VIN' })),
        choose('dailyLog', entry, false),
        choose('dailyLog', entry),
      ]
    }),
  )
  // Ids consist of the date and a running number. Repeating the connected vehicle with its
  // instance id, or passing `false` for an entry of the log, gives back 1; the other calls add
  // entries 2, 3 and 4.
  expect(ids.map(id => id.replace(`${date}:`, ''))).toEqual(['1', '1', '2', '3', '1', '4'])
  // A searched vehicle gets a dash before its VIN, but not a second one if it has it already.
  expect(getLogs()[0].vehicles.map(vehicle => vehicle.vehicleVin)).toEqual([
    'VIN',
    '-VIN',
    '-VIN',
    'VIN',
  ])
})

test('header fields are changed by their paths', async () => {
  const { dispatch, getLogs, getEvents } = await openWithLog()
  const edit = (fields: object) =>
    dispatch(updateDailyLogs(updater => updater.editHeaderFields(date, { ...fields })))
  expect(await edit({})).toBeUndefined()
  await expect(edit({ 'driver.shoeSize': 44 })).rejects.toThrow('driver.shoeSize')
  // The log does have this field, but it isn't one that a header edit may change.
  await expect(edit({ currentDutyStatus: 1 })).rejects.toThrow('currentDutyStatus')
  await edit({ 'driver.firstName': 'Anna', 'coDriver.remoteId': 'bo' })
  // The second event is the successful edit, as the empty one and the two refused ones have stored
  // nothing.
  const [, { payload }] = await getEvents()
  // The event holds other field names than the log: `coDriver.remoteId` becomes `co_driver.id`,
  // and applying the event leads back to `remoteId`.
  expect(payload).toMatchObject({
    fields: [{ field: 'driver.first_name' }, { field: 'co_driver.id' }],
  })
  expect(getLogs()[0]).toMatchObject({
    driver: { firstName: 'Anna' },
    coDriver: { remoteId: 'bo' },
  })
})
