/*
 * Checks how reclassified and edited events end up in the log, with short texts such as "08:00 D3"
 * both for the recorded events and for most expected results. The tests open a log through
 * `review`, change it by reclassifying an entry or by editing the list and saving it, and then
 * look at the active events. The order within the texts matters, because events with the same time
 * differ in their place.
 */
import { updateDailyLogs } from 'app/actions/dailyLog'
import { SET_USER } from 'app/actions/profile/types'
import { addWizard } from 'app/actions/wizard'
import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import { convertDailyLog } from 'app/models/log/dailyLogUtils'
import { EventType } from 'app/models/log/eldEventCodes'
import { DailyLogEvents, ELDEvents, Vehicle } from 'app/models/ModelRegistry'
import type { EditedEvent } from 'app/reducers/wizard/reviewLog'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test } from 'vitest'
import {
  deleteDutyStatusEvents,
  editDutyStatusEvent,
  initializeDutyStatusEvents,
  insertDutyStatusEvent,
  reclassifyDutyStatusEvent,
  setLogDate,
  updateDailyLogEvents,
} from '.'

const date = '2024-03-05'
const at = (time: string) => Temporal.Instant.from(`${date}T${time}-06:00`)

const { AddVehicle } = DailyLogEvents

/**
 * Opens a log for review, with events such as "08:00 D3" and "07:59:59.9 U1". D is a duty status
 * and U a use type, followed by its code. "N3" is unidentified driving. The module of the vehicle
 * "2024-03-05:1" has recorded all events.
 */
async function review(...events: string[]) {
  const book = await openLogBook()
  const { dispatch, getState, getLogs } = book
  await dispatch(
    updateDailyLogs(updater => {
      updater.createDailyLog(date)
      const instanceId = updater.getNextVehicleInstanceId(date)
      const payload = new AddVehicle.Payload({ instanceId, vehiclePowerUnitNumber: '7' })
      updater.addDailyLogEvent(new AddVehicle({ date, payload }))
      // The second part is taken apart by character, so "12:30 N3" gives the time 12:30, type N
      // and code 3.
      for (const [time, [type, code]] of events.map(event => event.split(' '))) {
        const Event = type === 'U' ? ELDEvents.UseTypeChange : ELDEvents.DutyStatusChange
        const values = { tripVehicleMiles: 5, totalVehicleMiles: 100, latitude: 30, longitude: -97 }
        updater.addEldEvent(
          date,
          new Event({
            ...values,
            eventCode: Number(code),
            eventDateTime: at(time),
            eventRecordOrigin: 1,
            vehicleInstanceId: instanceId,
            isUnidentified: type === 'N',
          }),
        )
      }
    }),
  )
  dispatch(addWizard('reviewLog'))
  dispatch(setLogDate(date))
  // Fills the list from the stored log. Tests call it again after saving, so that further edits
  // start from the new copies and not from entries that have been replaced.
  const load = () => {
    const { dutyStatusEvents } = convertDailyLog(getState().dailyLogs.today!)
    dispatch(initializeDutyStatusEvents(dutyStatusEvents))
  }
  load()

  const getEntries = () => getState().wizard.reviewLog!.dutyStatusEvents
  return {
    ...book,
    load,
    getEntries,
    // The index counts the entries that the list has now, use types included, so it shifts after a
    // deletion.
    edit: (index: number, changes: Partial<EditedEvent>) =>
      dispatch(editDutyStatusEvent({ ...getEntries()[index], ...changes })),
    reclassify: (index: number, from: DutyStatus, to: DutyStatus) =>
      dispatch(reclassifyDutyStatusEvent({ ...getEntries()[index], dutyStatus: to }, from, to)),
    getActive: () => getLogs().flatMap(log => log.activeEldEvents),
    /** Returns the active events, in the same format as the parameters above. */
    show: () =>
      getLogs()
        .flatMap(log => log.activeEldEvents)
        .map(({ eventDateTime, eventType, eventCode }) => {
          // Uses the same offset as the parameters. 08:00:00 is shortened to 08:00, while
          // 07:59:59.9 stays as it is.
          const time = eventDateTime.toZonedDateTimeISO('-06:00').toPlainTime()
          return (
            `${time}`.replace(/:00$/, '') +
            (eventType === EventType.DutyStatusChange ? ' D' : ' U') +
            eventCode
          )
        }),
  }
}

// A new use type normally gets a gap of 100 ms. If the neighbouring event is closer, half the
// distance is used: 80 ms to the next event put U0 at 08:00:00.04, and 60 ms from the previous one
// put U2 at 07:59:59.97. A use type 2 seconds before the driving is changed instead, but at 3
// seconds a new one is added. In the row with U0 and D3 both at 08:00, U2 comes after D4, since
// its copy is added last.
test.each([
  ['08:00 D3', '08:00:00.08 D4', '07:59:59.9 U2, 08:00 D4, 08:00:00.04 U0, 08:00:00.08 D4'],
  ['08:00 D3', '08:00:00.15 D4', '07:59:59.9 U2, 08:00 D4, 08:00:00.05 U0, 08:00:00.15 D4'],
  ['08:00 D3', '', '07:59:59.9 U2, 08:00 D4'],
  ['08:00 D3', '09:00 U1', '07:59:59.9 U2, 08:00 D4, 09:00 U1'],
  ['07:59:58 U0, 08:00 D3', '', '07:59:58 U2, 08:00 D4'],
  ['07:59:57 U0, 08:00 D3', '', '07:59:57 U0, 07:59:59.9 U2, 08:00 D4'],
  ['07:59:59.94 D1, 08:00 D3', '', '07:59:59.94 D1, 07:59:59.97 U2, 08:00 D4'],
  ['08:00 D3', '08:00 D1, 09:00 D4', '07:59:59.9 U2, 08:00 D4, 08:00 D1, 08:00:00.1 U0, 09:00 D4'],
  ['08:00 D3', '08:00 U1, 08:00:00.1 D1', '07:59:59.9 U2, 08:00 D4, 08:00 U1, 08:00:00.1 D1'],
  ['07:00 U1, 08:00 U0, 08:00 D3', '', '07:00 U1, 08:00 D4, 08:00 U2'],
  ['08:00 D3', '08:00 D1, 08:00:02 U1', '07:59:59.9 U2, 08:00 D4, 08:00 D1, 08:00:02 U1'],
])('driving in "%s" before "%s" can become a yard move', async (before, after, expected) => {
  const events = [before, after].filter(Boolean).flatMap(text => text.split(', '))
  const { reclassify, show } = await review(...events)
  await reclassify(before.split(', ').length - 1, 'driving', 'yardMove')
  expect(show()).toEqual(expected.split(', '))
})

// If the status differs, the existing use type change in front gets the new code and keeps its
// time. Equal statuses leave it alone.
test.each([
  ['personalConveyance', 'yardMove', '07:59:59.9 U2, 08:00 D4'],
  ['personalConveyance', 'driving', '07:59:59.9 U0, 08:00 D3'],
  ['personalConveyance', 'personalConveyance', '07:59:59.9 U1, 08:00 D1'],
] as const)('%s can become %s', async (from, to, expected) => {
  const { reclassify, show } = await review('07:59:59.9 U1', '08:00 D1')
  await reclassify(1, from, to)
  expect(show()).toEqual(expected.split(', '))
})

// A lone U0 records no duty status, so after 12:00 the 4 of the yard move would continue where 1
// did before. An extra D1 100 ms later prevents that. The other two rows already have a duty
// status there, so nothing is added.
test.each([
  ['12:00 U0', '12:00 U0, 12:00:00.1 D1'],
  ['12:00 U0, 12:00:00.1 D4', '12:00 U0, 12:00:00.1 D4'],
  ['12:00 D2', '12:00 D2'],
])(
  'the status after personal conveyance stays the same if that becomes a yard move, with %s',
  async (end, expected) => {
    const { reclassify, show } = await review('07:59:59.9 U1', '08:00 D1', ...end.split(', '))
    await reclassify(1, 'personalConveyance', 'yardMove')
    expect(show()).toEqual(['07:59:59.9 U2', '08:00 D4', ...expected.split(', ')])
  },
)

test("a status that can't be reclassified stays as it is", async () => {
  const { reclassify, show, getState } = await review('07:00 U2', '08:00 D1')
  // The stored use type is 2, so the first claim, personal conveyance, doesn't fit. That shows in
  // the middle of the update, after the event was replaced, so the unchanged log below also proves
  // that a failed update leaves nothing behind.
  const refusals = [
    ['personalConveyance', 'yardMove', 'is of code 2 instead of 1 as expected.'],
    ['driving', 'offDuty', 'can only be reclassified as yard move or personal conveyance'],
    ['offDuty', 'driving', 'the current status is offDuty'],
    ['offDuty', 'yardMove', 'attempting to reclassify from offDuty to yardMove'],
  ] as const
  for (const [from, to, message] of refusals) {
    await expect(reclassify(1, from, to)).rejects.toThrow(message)
  }
  expect(show()).toEqual(['07:00 U2', '08:00 D1'])
  expect(getState().busy.reasons).toEqual([])
})

test('edited events are recorded with the use types that they need', async () => {
  const book = await review('08:00 D4', '09:00 D3', '10:00 D1')
  const { dispatch, load, getEntries, edit, show, getActive, getEvents } = book
  dispatch(deleteDutyStatusEvents([getEntries()[1]]))
  // After the deletion, index 1 is the entry of 10:00.
  edit(1, { time: at('11:00'), location: 'TX Waco' })
  const entered = {
    time: at('12:00'),
    eventType: 'dutyStatusChange',
    dutyStatus: 'personalConveyance',
    eventCodes: { type: 1, status: 1 },
    location: 'TX Hico',
    notes: 'Home',
    eventSource: 'driver',
  } as const
  dispatch(insertDutyStatusEvent(entered))
  dispatch(
    insertDutyStatusEvent({
      ...entered,
      time: at('13:00'),
      dutyStatus: 'onDuty',
      eventCodes: { type: 0, status: 4 },
    }),
  )
  await dispatch(updateDailyLogEvents())
  expect(show()).toEqual(
    '08:00 D4, 11:00 D1, 11:59:59.9 U1, 12:00 D1, 12:59:59.9 U0, 13:00 D4'.split(', '),
  )
  const typed = { latitude: 'M', longitude: 'M', dxSinceLastFix: 0, eventRecordOrigin: 2 }
  // Covers the moved entry, the use type added for personal conveyance and the entered status
  // itself. The use type repeats the location and note of its status. The moved entry keeps its
  // miles and points to event 3, which it replaces.
  expect(getActive().slice(1, 4)).toMatchObject([
    { ...typed, locationDescription: 'TX Waco', tripVehicleMiles: 5, sourceSequenceNo: 3 },
    { ...typed, locationDescription: 'TX Hico', annotation: 'Home' },
    { ...typed, locationDescription: 'TX Hico', annotation: 'Home' },
  ])

  // Saving a freshly loaded list without edits must not record further events.
  const count = (await getEvents()).length
  load()
  await dispatch(updateDailyLogEvents())
  expect(await getEvents()).toHaveLength(count)
})

test.each([
  ['on the same day', date, '14:30'],
  ['from the day before', '2024-03-04', '23:30'],
])('an entry never cuts a drive that is stored at the same time, %s', async (_, day, time) => {
  const { dispatch, getState, getEntries, show } = await review('15:00 D1')
  dispatch({ type: SET_USER, user: getState().user!.clone({ remoteId: 'driver' }) })
  const { token, ...end } = getEntries()[0]
  dispatch(insertDutyStatusEvent({ ...end, sequenceNo: null, time: at('14:45') }))
  const eventDateTime = Temporal.Instant.from(`${day}T${time}-06:00`)
  const driving = new ELDEvents.DutyStatusChange({
    eventCode: 3,
    eventDateTime,
    eventRecordOrigin: 1,
  })
  const drive = updateDailyLogs(updater => {
    updater.getOrCreateDailyLogForDate(day)
    updater.addEldEvent(day, driving)
  })
  // Both start before either has finished, so the list doesn't contain the drive yet. The entry at
  // 14:45 would end that drive early, so the update has to fail. `allSettled` lets the test look
  // at the rejection instead of throwing it.
  const [, update] = await Promise.allSettled([dispatch(drive), dispatch(updateDailyLogEvents())])
  expect(update).toMatchObject({ reason: { code: 'dailyLogChanged' } })
  expect(show()).toEqual([`${time} D3`, '15:00 D1'])
})

test("unidentified driving doesn't restore a deleted use type", async () => {
  const { dispatch, getEntries, show } = await review(
    '08:00 D4',
    '12:00 U1',
    '12:30 N3',
    '13:00 U0',
  )
  // The unidentified driving stays in the list, inside the time of the deleted personal
  // conveyance. Saving must not add U1 and U0 again because of it.
  dispatch(deleteDutyStatusEvents(getEntries().filter(event => !event.isUnidentified)))
  await dispatch(updateDailyLogEvents())
  expect(show()).toEqual([])
})

test('a note keeps vehicle, readings and position, but another vehicle removes the readings', async () => {
  const { dispatch, load, getLogs, getActive, edit } = await review('08:00 D3')
  const [vehicle] = getLogs()[0].vehicles
  // For an event without a location, an empty text is not a new location, so the recorded position
  // stays.
  edit(0, { notes: 'Snow', location: '' })
  await dispatch(updateDailyLogEvents({ vehicleType: 'dailyLog', vehicle }))
  expect(getLogs()[0].vehicles).toHaveLength(1)
  const readings = { tripVehicleMiles: 5, totalVehicleMiles: 100 }
  expect(getActive()).toMatchObject([
    { ...readings, annotation: 'Snow', latitude: 30, vehicleInstanceId: `${date}:1` },
  ])

  load()
  edit(0, { notes: 'Rain' })
  const other = new Vehicle({ remoteId: 'v8', vin: 'VIN', cmvPowerUnitNumber: '8' })
  // A vehicle that the log doesn't have yet becomes its second one. The readings belong to the
  // first, so they are removed.
  await dispatch(updateDailyLogEvents({ vehicleType: 'searched', vehicle: other }))
  expect(getActive()).toMatchObject([
    { tripVehicleMiles: null, totalVehicleMiles: null, vehicleInstanceId: `${date}:2` },
  ])
  await expect(
    dispatch(updateDailyLogEvents({ vehicleType: 'connected', vehicle: other })),
  ).rejects.toThrow('should not be the currently connected vehicle')
})

test("a note doesn't change driving that started at the same time", async () => {
  const { dispatch, edit, show, getActive } = await review('08:00 D4', '08:00 D3', '09:00 D1')
  // If the copy of D4 came after D3, the driving would last no time at all. D3 must therefore
  // still come second, and it keeps its origin because the driver hasn't edited it.
  edit(0, { notes: 'Pre-trip' })
  await dispatch(updateDailyLogEvents())
  expect(show()).toEqual(['08:00 D4', '08:00 D3', '09:00 D1'])
  expect(getActive()[1].eventRecordOrigin).toBe(1)
})

test('a use type that starts right before midnight is recorded in the log of the day before', async () => {
  const { reclassify, getLogs, show } = await review('00:00 D3', '01:00 D4')
  // The driving starts exactly at midnight, so the use type 100 ms earlier belongs to the day
  // before. That day needs a log with the same vehicle, and the reviewed day then starts with use
  // type 1.
  await reclassify(0, 'driving', 'personalConveyance')
  expect(show()).toEqual(['23:59:59.9 U1', '00:00 D1', '00:59:59.9 U0', '01:00 D4'])
  expect(getLogs()).toMatchObject([
    { date: '2024-03-04', currentUseType: 1, currentVehicle: { vehiclePowerUnitNumber: '7' } },
    { date, initialUseType: 1, currentUseType: 0 },
  ])
})
