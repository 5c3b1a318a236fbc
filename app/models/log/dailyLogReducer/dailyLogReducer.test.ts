/*
 * Tests the reducer that turns daily log events into a driver's logs, mostly with sequences of
 * events for up to three logs. The builders at the top create events without numbers, and `apply`
 * numbers them and reduces them one at a time. The order of events in a call matters: an event for
 * a past day that comes after a later day has begun is what makes changes carry forward. Several
 * tests branch from one saved result, which relies on the reducer leaving the earlier logs
 * untouched. The last tests cover refused events and the meter readings of a vehicle.
 */
import { DailyLogCarrier, DailyLogDriver } from 'app/models/log/DailyLogParts'
import { DailyLog, type DailyLogEvent, DailyLogEvents, ELDEvents } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { type DailyLogs, dailyLogReducer } from '.'
import { readMeter } from './readMeter'

const [day1, day2, day3] = ['2024-03-05', '2024-03-06', '2024-03-07']
/**
 * Chicago is still on standard time on these days in March, so the fixed offset matches the
 * carrier's time zone.
 */
const at = (date: string, time: string) => Temporal.Instant.from(`${date}T${time}-06:00`)

const carrier = new DailyLogCarrier({ timezone: 'America/Chicago', startTime: '00:00:00' })
const { InitLog, AddEldEvent, EditEldEventStatus, AddVehicle, DisconnectVehicle } = DailyLogEvents
const { AddUser, AddLock, ReleaseLock, EditHeaderFields, CloseChangeRequest } = DailyLogEvents

/**
 * The changes apply to the carrier, so that a test can move the start of the log day or the time
 * zone for one log.
 */
const begin = (date: string, changes = {}) =>
  new InitLog({
    date,
    userId: 1,
    payload: new InitLog.Payload({
      carrier: carrier.clone(changes),
      driver: new DailyLogDriver(),
    }),
  })

/** Creates an event without a number. `apply` adds it. */
const record = (date: string, payload: ELDEvents.ELDEvent) => new AddEldEvent({ date, payload })

const dutyStatus = (date: string, time: string, eventCode: number, values = {}) =>
  record(
    date,
    new ELDEvents.DutyStatusChange({ eventCode, eventDateTime: at(date, time), ...values }),
  )
const certify = (date: string, values = {}) =>
  record(
    date,
    new ELDEvents.DriverCertification({
      eventCode: 1,
      eventDateTime: at(date, '23:00:00'),
      ...values,
    }),
  )
/**
 * The number is that of the ELD event to change, not that of the daily log event that changes it.
 */
const setStatus = (date: string, sequenceNo: number, eventStatus: number) =>
  new EditEldEventStatus({
    date,
    payload: new EditEldEventStatus.Payload({ sequenceNo, eventStatus }),
  })
const addVehicle = (date: string, instanceId: string, values = {}) =>
  new AddVehicle({ date, payload: new AddVehicle.Payload({ instanceId, ...values }) })
const addUser = (date: string, instanceId: string) =>
  new AddUser({ date, payload: new AddUser.Payload({ instanceId }) })

/** Numbers the events and applies them. */
function apply(logs: DailyLogs, ...events: DailyLogEvent[]): DailyLogs {
  // There are two counts: one for all daily log events, and one for ELD events alone. Both are
  // read again for each event, because the one before may have raised them. An ELD event that
  // already has a number keeps it, so that a test can provoke a wrong one.
  return events.reduce((logs, event) => {
    const sequenceNo = DailyLog.getMaxSequenceNo(logs) + 1
    const eldSequenceNo = DailyLog.getMaxEldSequenceNo(logs) + 1
    const payload =
      event instanceof AddEldEvent && event.payload.sequenceNo === null
        ? event.payload.clone({ sequenceNo: eldSequenceNo })
        : event.payload
    return dailyLogReducer(logs, event.clone({ sequenceNo, payload }))
  }, logs)
}

test('a change to a past day updates a later day only as far as it is affected', () => {
  const signed = apply(
    [],
    begin(day1),
    dutyStatus(day1, '08:00:00', 4),
    dutyStatus(day1, '17:00:00', 1),
    begin(day2),
    certify(day1),
    certify(day2),
  )
  expect(signed.map(log => log.isSigned)).toEqual([true, true])

  // Status 3 from 09:00 now lies between 4 at 08:00 and 1 at 17:00. Day 1 still ends with status
  // 1, so day 2 begins as before and only its history differs.
  const driving = apply(signed, dutyStatus(day1, '09:00:00', 3))
  expect(driving[0].isSigned).toBe(false)
  // The blocks run from the newest to the oldest.
  expect(driving[1].initialDSHistory!.blocks.map(block => block.dutyStatus)).toEqual([1, 3, 4])
  const { initialDSHistory, sourceSequenceNo, updatedAt } = signed[1]
  // With the history and the two marks of the event put back, the log equals the old one,
  // signature included.
  expect(driving[1].clone({ initialDSHistory, sourceSequenceNo, updatedAt })).toEqual(signed[1])

  // This status comes after the one at 17:00, so day 1 now ends with 2 instead of 1. Day 2 begins
  // with another status and loses its signature.
  const sleeping = apply(signed, dutyStatus(day1, '20:00:00', 2))
  expect(sleeping[1]).toMatchObject({ isSigned: false, initialDutyStatus: 2, currentDutyStatus: 2 })
})

test('a later day takes over the location, the vehicle and the event of its initial status', () => {
  // Both statuses and the location are added to day 1 after day 2 has begun, so day 2 can get them
  // only by carrying forward.
  const [, log] = apply(
    [],
    begin(day1),
    addUser(day1, 'boss'),
    addVehicle(day1, 'a', { initialTotalVehicleMiles: 1000 }),
    begin(day2),
    dutyStatus(day1, '08:00:00', 4, { vehicleInstanceId: 'a', totalVehicleMiles: 1000 }),
    dutyStatus(day1, '20:00:00', 3, {
      originUserInstanceId: 'boss',
      vehicleInstanceId: 'a',
      totalVehicleMiles: 1100,
    }),
    record(
      day1,
      new ELDEvents.IntermediateLog({
        eventCode: 1,
        eventDateTime: at(day1, '21:00:00'),
        locationDescription: 'TX Buda',
      }),
    ),
  )
  // The status at 20:00 is the second ELD event, hence number 2. It refers to a vehicle entry of
  // its own, 'Ia', while the day continues in 'a' from the last reading of 1100 miles. The user
  // comes along because the event refers to it.
  expect(log).toMatchObject({
    initialDutyStatusEvent: { sequenceNo: 2, vehicleInstanceId: 'Ia' },
    vehicles: [{ instanceId: 'a', initialTotalVehicleMiles: 1100 }, { instanceId: 'Ia' }],
    users: [{ instanceId: 'boss' }],
    currentVehicleInstanceId: 'a',
    currentLocationDescription: 'TX Buda',
  })
})

test('a later day stays certified if its own readings start below those of the previous day', () => {
  // Trip miles are counted from the latest start of the engine.
  const reading = (tripVehicleMiles: number, totalVehicleMiles: number) => ({
    vehicleInstanceId: 'a',
    tripVehicleMiles,
    totalVehicleMiles,
  })
  // The last event changes day 1 after day 2 was certified, so day 2 is compared with it again.
  // Day 1 ends with 400 trip miles, but the first reading of day 2 is 0, and that must not count
  // as a change.
  const logs = apply(
    [],
    begin(day1),
    addVehicle(day1, 'a', { initialTripVehicleMiles: 0, initialTotalVehicleMiles: 1000 }),
    dutyStatus(day1, '08:00:00', 3, reading(0, 1000)),
    dutyStatus(day1, '17:00:00', 1, reading(400, 1400)),
    begin(day2),
    dutyStatus(day2, '08:00:00', 3, reading(0, 1400)),
    dutyStatus(day2, '12:00:00', 1, reading(150, 1550)),
    certify(day2),
    dutyStatus(day1, '07:00:00', 4),
  )
  // The totals give 1400 - 1000 = 400 miles for day 1 and 1550 - 1400 = 150 for day 2.
  expect(logs.map(log => log.getMilesDriven())).toEqual([400, 150])
  expect(logs[1].isSigned).toBe(true)
})

test('only events that are active for the driver affect whether a log is certified', () => {
  const signed = apply([], begin(day1), dutyStatus(day1, '08:00:00', 4), certify(day1))
  // Each call starts again from the same signed log, so the cases don't affect each other.
  const isSignedAfter = (...events: DailyLogEvent[]) => apply(signed, ...events)[0].isSigned
  expect(isSignedAfter(dutyStatus(day1, '09:00:00', 3, { isUnidentified: true }))).toBe(true)
  expect(isSignedAfter(dutyStatus(day1, '09:00:00', 3, { eventRecordStatus: 3 }))).toBe(true)
  // This changes the status at 08:00, ELD event 1, which was active when the driver signed.
  expect(isSignedAfter(setStatus(day1, 1, 2))).toBe(false)
  // The duty status has number 1 and the certification 2, so the proposal gets 3, the number that
  // the next two lines refer to. Only setting it to 1 makes it active, and that costs the log its
  // signature.
  const proposal = dutyStatus(day1, '09:00:00', 3, { eventRecordStatus: 3 })
  expect(isSignedAfter(proposal, setStatus(day1, 3, 4))).toBe(true)
  expect(isSignedAfter(proposal, setStatus(day1, 3, 1))).toBe(false)
})

test('the next day continues from where the previous day ended', () => {
  const place = { latitude: 30.1, longitude: -97, locationDescription: 'TX Austin' }
  const [, log] = apply(
    [],
    begin(day1),
    addUser(day1, 'boss'),
    addVehicle(day1, 'a', { vehicleVin: 'VIN A', initialTotalVehicleMiles: 10 }),
    addVehicle(day1, 'b', { vehicleVin: 'VIN B', initialTotalVehicleMiles: 500 }),
    dutyStatus(day1, '08:00:00', 4, {
      vehicleInstanceId: 'a',
      originUserInstanceId: 'boss',
      ...place,
    }),
    record(
      day1,
      new ELDEvents.EngineStartStop({
        eventCode: 1,
        eventDateTime: at(day1, '09:00:00'),
        vehicleInstanceId: 'b',
        totalVehicleMiles: 510,
      }),
    ),
    record(
      day1,
      new ELDEvents.Malfunction({
        eventCode: 1,
        eventDateTime: at(day1, '10:00:00'),
        vehicleInstanceId: 'b',
        malfunctionDiagnosticCode: 'L',
      }),
    ),
    begin(day2),
  )
  // The engine start in 'b' is later than the status in 'a', so the day continues in 'b' at 510
  // miles. Its event has no location, so the place still comes from the status. The vehicle of
  // that status is kept as 'Ia', without the 10 miles of 'a', because the initial event refers to
  // it.
  expect(log).toMatchObject({
    startTime: at(day2, '00:00:00'),
    initialDutyStatus: 4,
    currentDutyStatus: 4,
    currentVehicleInstanceId: 'b',
    currentLocationDescription: 'TX Austin',
    initialActiveMalfunctions: ['L'],
    initialDutyStatusEvent: { sequenceNo: 1, vehicleInstanceId: 'Ia' },
    users: [{ instanceId: 'boss' }],
    vehicles: [
      { instanceId: 'b', vehicleVin: 'VIN B', initialTotalVehicleMiles: 510 },
      { instanceId: 'Ia', vehicleVin: 'VIN A', initialTotalVehicleMiles: null },
    ],
  })
})

test('a log between two others fills the time between them', () => {
  // Day 2 begins last, so its log has to be placed by date and not by the order of the events.
  const logs = apply([], begin(day1), begin(day3, { startTime: '05:00:00' }), begin(day2))
  expect(logs.map(log => [log.date, log.startTime, log.endTime])).toEqual([
    [day1, at(day1, '00:00:00'), at(day2, '00:00:00')],
    [day2, at(day2, '00:00:00'), at(day3, '00:00:00')],
    [day3, at(day3, '05:00:00'), at('2024-03-08', '05:00:00')],
  ])
})

test('logs do not overlap after the carrier has moved its log days', () => {
  // Midnight in Auckland, 13 hours ahead of UTC, is 05:00 on day 3 in Chicago. The log before it
  // runs until 23:00 that day, so the new log has to start 18 hours later than its carrier's
  // midnight.
  const [, longDay, log] = apply(
    [],
    begin(day1),
    begin(day2, { startTime: '23:00:00' }),
    begin('2024-03-08', { timezone: 'Pacific/Auckland' }),
  )
  expect(longDay.endTime).toEqual(at(day3, '23:00:00'))
  expect(log.startTime).toEqual(longDay.endTime)
})

test('a driver can return to a truck after days with another one', () => {
  // Day 1 ends in 'b', and that is the truck that the next days continue with. For the status on
  // day 3, 'a' has to be found in the log of day 1, with its 10 miles.
  const logs = apply(
    [],
    begin(day1),
    addVehicle(day1, 'a', { initialTotalVehicleMiles: 10 }),
    addVehicle(day1, 'b'),
    dutyStatus(day1, '08:00:00', 3, { vehicleInstanceId: 'b' }),
    begin(day2),
    begin(day3),
    dutyStatus(day3, '08:00:00', 3, { vehicleInstanceId: 'a' }),
  )
  expect(logs[2].currentVehicle).toMatchObject({ instanceId: 'a', initialTotalVehicleMiles: 10 })
})

test('the truck in which a log is signed becomes the truck of the day only if no other is known', () => {
  const logs = apply(
    [],
    begin(day1),
    addVehicle(day1, 'a'),
    certify(day1, { vehicleInstanceId: 'a' }),
    begin(day2),
    addVehicle(day2, 'b'),
    certify(day2, { vehicleInstanceId: 'b' }),
    begin(day3),
    addVehicle(day3, 'c'),
    addVehicle(day3, 'd'),
    dutyStatus(day3, '08:00:00', 3, { vehicleInstanceId: 'c' }),
    certify(day3, { vehicleInstanceId: 'd' }),
  )
  // Day 1 knows no truck before it is signed in 'a'. Day 2 continues with 'a', so signing in 'b'
  // changes nothing. On day 3, the status in 'c' counts and the signature in 'd' doesn't.
  expect(logs.map(log => log.currentVehicleInstanceId)).toEqual(['a', 'a', 'c'])
})

test('a connection that continues past midnight ends in both logs', () => {
  const connectionEndTime = at(day2, '01:00:00')
  // The event belongs to day 1, where the connection began, although its end is an hour into day
  // 2.
  const disconnect = new DisconnectVehicle({
    date: day1,
    payload: new DisconnectVehicle.Payload({ instanceId: 'a', connectionEndTime }),
  })
  const logs = apply(
    [],
    begin(day1),
    addVehicle(day1, 'a'),
    dutyStatus(day1, '22:00:00', 3, { vehicleInstanceId: 'a' }),
    begin(day2),
    dutyStatus(day2, '00:30:00', 4, { vehicleInstanceId: 'a' }),
    addVehicle(day2, 'b'),
    dutyStatus(day2, '08:00:00', 3, { vehicleInstanceId: 'b' }),
    begin(day3),
    disconnect,
  )
  // Day 3 began in 'b' and has no entry for 'a', so there is nothing to end.
  expect(logs.map(log => log.getVehicleByInstanceId('a')?.connectionEndTime)).toEqual([
    connectionEndTime,
    connectionEndTime,
    undefined,
  ])
})

test('a lock applies to all of its logs until it is released', () => {
  const payload = new AddLock.Payload({
    instanceId: 'lock',
    startTime: at(day1, '22:00:00'),
    endTime: at(day2, '02:00:00'),
    headerFields: ['co_driver'],
  })
  const release = new ReleaseLock({
    date: day1,
    payload: new ReleaseLock.Payload({ instanceId: 'lock' }),
  })
  const editCoDriver = new EditHeaderFields({
    date: day2,
    payload: new EditHeaderFields.Payload({
      fields: [{ field: 'co_driver.first_name', value: 'Bo' }] as never,
    }),
  })
  // The lock is added on day 1 only, but its time reaches two hours into day 2, so it must refuse
  // the edit there too. Locking 'co_driver' covers the fields below it, such as the first name.
  const locked = apply([], begin(day1), begin(day2), new AddLock({ date: day1, payload }))
  expect(() => apply(locked, editCoDriver)).toThrow(
    'cannot edit locked header field=co_driver.first_name',
  )
  const released = apply(locked, release)
  // A released lock stays in the list as inactive, which is why a second release finds no active
  // one.
  expect(released.map(log => log.locks.map(lock => lock.isActive))).toEqual([[false], [false]])
  expect(apply(released, editCoDriver)[1].coDriver?.firstName).toBe('Bo')
  expect(() => apply(released, release)).toThrow(
    'cannot find active lock with instanceId=lock on date=2024-03-05',
  )
})

test('closing a change request marks every log that the request has changed', () => {
  const byRequest = { changeRequestId: 'request' }
  const logs = apply(
    [],
    begin(day1),
    begin(day2),
    begin(day3),
    addUser(day3, 'boss').clone(byRequest),
    new CloseChangeRequest({ date: day1, ...byRequest, payload: new CloseChangeRequest.Payload() }),
  )
  // The events have the numbers 1 to 5. Day 1 is marked because the closing event is dated there,
  // day 3 because the request added a user to it. Day 2 keeps the 2 from its beginning.
  expect(logs.map(log => log.sourceSequenceNo)).toEqual([5, 2, 5])
})

// These calls bypass `apply`, which would replace the numbers. After event 2, another 2 is
// refused, but 4 is accepted: numbers must increase, though they may skip some.
test('events are applied only once, and in order', () => {
  const logs = apply([], begin(day1), begin(day2))
  const next = addUser(day1, 'boss')
  expect(() => dailyLogReducer(logs, next.clone({ sequenceNo: 2 }))).toThrow(
    'attempting to apply event=2 before, maxSequenceNo=2, eventType=ADD_USER',
  )
  expect(dailyLogReducer(logs, next.clone({ sequenceNo: 4 }))[0].sourceSequenceNo).toBe(4)
})

test.each([
  ['cannot add eld events on a missing day', dutyStatus(day3, '08:00:00', 4)],
  ['cannot add vehicles on a missing day', addVehicle(day3, 'b')],
  ['daily log already exists for date=2024-03-05', begin(day1)],
  ['vehicle instance=a already exists on log=2024-03-05', addVehicle(day1, 'a')],
  ['eld event must increment sequenceNo by 1', dutyStatus(day1, '09:00:00', 4, { sequenceNo: 1 })],
  ['could not find vehicle', dutyStatus(day1, '09:00:00', 4, { vehicleInstanceId: 'b' })],
  ['could not find user', dutyStatus(day1, '09:00:00', 4, { originUserInstanceId: 'boss' })],
  ['could not find eld event to change its status', setStatus(day1, 7, 2)],
  ['cannot set an event as active', setStatus(day1, 1, 1)],
])('an invalid event is refused with "%s"', (message, event) => {
  // These logs have one day, one vehicle and one ELD event with number 1. The next ELD event must
  // therefore have number 2, and the days, vehicles, users and events that the cases refer to are
  // missing unless they are day 1, 'a' or event 1.
  const logs = apply([], begin(day1), addVehicle(day1, 'a'), dutyStatus(day1, '08:00:00', 4))
  expect(() => apply(logs, event)).toThrow(message)
})

test.each([
  ['the trip alone if there is no total', { trip: 50, total: null }, { trip: 50, total: 1050 }],
  ['the total alone if there is no trip', { trip: null, total: 1060 }, { trip: 60, total: 1060 }],
  [
    'the trip alone if the module reports a total of 0',
    { trip: 3, total: 0 },
    { trip: 3, total: 1003 },
  ],
])('the readings of a vehicle increase with %s', (_, reading, current) => {
  // Whichever counter is missing grows by as much as the other: a trip of 50 gives 1000 + 50 =
  // 1050, and a total of 1060 gives a trip of 60. A total of 0 is treated as missing, so a trip of
  // 3 gives 1003.
  expect(readMeter({ trip: 0, total: 1000 }, [reading])).toEqual({
    initial: { trip: 0, total: 1000 },
    current,
  })
})
