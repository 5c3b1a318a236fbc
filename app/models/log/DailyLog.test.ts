/*
 * Checks how daily logs divide time into log days, find events across logs, report the state at a
 * given time and pass on the duty status history. The tests build their logs with the small
 * helpers at the top and share one carrier, whose day starts at 02:00 Eastern. Event times are
 * written in UTC, so a log day in winter runs from 07:00Z to 07:00Z. Several tests move a log's
 * start or end away from that to create gaps and overlaps.
 */
import { expect, test } from 'vitest'
import { Carrier } from '../profile/Carrier'
import { User } from '../profile/User'
import { Model } from '../RecordBase'
import { DailyLog } from './DailyLog'
import {
  DailyLogCarrier,
  DailyLogCoDriver,
  DailyLogDriver,
  DailyLogLock,
  DailyLogVehicle,
} from './DailyLogParts'
import { DSHistory } from './DSHistory'
import { DutyStatusChange, type ELDEvent, Malfunction, UseTypeChange } from './ELDEvents'
import { EventCode, EventRecordStatus } from './eldEventCodes'
import { LogDate } from './LogDate'

const { OffDuty, Driving, OnDuty } = EventCode.DutyStatusChange
// Clocks skip the start of this carrier's day on 2024-03-10.
const carrier = new Carrier({ name: 'Acme', timezone: 'US/Eastern', startTime: '02:00:00' })

const at = (text: string) => Temporal.Instant.from(text)
const change = (eventCode: number, time: string, more = {}) =>
  new DutyStatusChange({ eventCode, eventDateTime: at(time), ...more })

/**
 * The period is computed as if the driver had no other logs, so it is the carrier's full day.
 * `more` is spread last, which lets a test replace the start or end with times that don't fit the
 * neighboring logs.
 */
function makeLog(date: string, eldEvents: ELDEvent[] = [], more = {}) {
  const { startTime, endTime } = DailyLog.getSlotForDate([], carrier, date)
  const header = DailyLogCarrier.fromCarrier(carrier)
  return new DailyLog({ date, startTime, endTime, carrier: header, eldEvents, ...more })
}

test('a log day whose start is skipped by the clocks starts right afterward and has 23 hours', () => {
  // 02:00 doesn't exist on this date, so the day starts at 03:00 daylight time, which is 07:00Z.
  // The next day starts at 02:00 daylight time, which is 06:00Z, and that leaves 23 hours.
  const log = makeLog('2024-03-10')
  expect(log.startTime).toEqual(at('2024-03-10T07:00Z'))
  expect(log.endTime).toEqual(at('2024-03-11T06:00Z'))
  expect(carrier.getDateForTime(at('2024-03-10T06:59:59Z'))).toBe('2024-03-09')
  expect(carrier.getDateForTime(at('2024-03-10T07:00Z'))).toBe('2024-03-10')
})

test('every instant is within the log day of its date', () => {
  // The zones include offsets far ahead of and far behind UTC, and Lord Howe, where the clocks
  // change by only half an hour.
  const zones = ['US/Eastern', 'Pacific/Kiritimati', 'Pacific/Pago_Pago', 'Australia/Lord_Howe']
  for (const timezone of zones) {
    for (const startTime of ['00:00:00', '01:30:00', '23:45:00']) {
      // A step of 31 hours moves the time of day by 7 hours. As 7 and 24 have no common factor,
      // the samples pass through all 24 hours of the day while they cross the clock changes of the
      // year.
      for (let hour = 0; hour < 24 * 365; hour += 31) {
        const time = at('2024-01-01T00:10Z').add({ hours: hour })
        const date = LogDate.at(time, { timezone, startTime })
        // The end is the start of the next date, not the start plus 24 hours. That keeps the check
        // right on days of other lengths.
        const [start, end] = [date, LogDate.offset(date, 1)].map(
          day => LogDate.start(day, { timezone, startTime }).epochMilliseconds,
        )
        expect(start <= time.epochMilliseconds && time.epochMilliseconds < end).toBe(true)
      }
    }
  }
})

// The early log ends two hours before the carrier's day does, and the late one starts two hours
// after its day began. The new log has to take up both remainders, or some time would belong to no
// log.
test('a new log fills the time between its neighbors', () => {
  const early = makeLog('2024-03-08', [], { endTime: at('2024-03-09T05:00Z') })
  const late = makeLog('2024-03-10', [], { startTime: at('2024-03-10T09:00Z') })
  const logs = [early, late]
  expect(DailyLog.getSlotForDate(logs, carrier, '2024-03-09')).toEqual({
    exists: false,
    index: 1,
    startTime: early.endTime,
    endTime: late.startTime,
  })
  // By the carrier's clock, 05:00Z still belongs to 2024-03-08, and 08:59Z already belongs to
  // 2024-03-10. The existing logs take precedence over the clock, so both times fall into the day
  // between them.
  expect(DailyLog.getDateForTime(logs, carrier, at('2024-03-09T05:00Z'))).toBe('2024-03-09')
  expect(DailyLog.getDateForTime(logs, carrier, at('2024-03-10T08:59Z'))).toBe('2024-03-09')
  expect(DailyLog.getDateForTime(logs, carrier, at('2024-03-10T09:00Z'))).toBe('2024-03-10')
  // A log excludes its `endTime`, so at that instant the early log is already over and no log is
  // found.
  expect(DailyLog.findIndexForTime(logs, early.endTime)).toBe(-1)
  expect(() => DailyLog.getNewIndexForDate(logs, '2024-03-10')).toThrow(
    'daily log already exists for date=2024-03-10',
  )
})

test('a gap that damage has left between two logs belongs to the later one', () => {
  // The early log stops at 00:00Z and the next starts at 07:00Z. No date is free between them for
  // a new log, so the seven hours must go to one of the two.
  const early = makeLog('2024-03-08', [], { endTime: at('2024-03-09T00:00Z') })
  const logs = [early, makeLog('2024-03-09')]
  expect(DailyLog.getDateForTime(logs, carrier, early.endTime)).toBe('2024-03-09')
})

test('the time that two logs share belongs to the later one', () => {
  const drive = change(Driving, '2024-03-09T01:00Z')
  const logs = [
    makeLog('2024-03-08', [change(OnDuty, '2024-03-08T12:00Z')]),
    makeLog('2024-03-09', [drive], { startTime: at('2024-03-09T00:00Z') }),
  ]
  // Both logs cover 02:00Z, as the first one runs until 07:00Z. A search that started in the first
  // log would return its on-duty event instead of the drive.
  expect(DailyLog.findLastEvent(logs, at('2024-03-09T02:00Z'), () => true)).toBe(drive)
  expect(DailyLog.getDateForTime(logs, carrier, at('2024-03-08T23:59Z'))).toBe('2024-03-08')
  expect(DailyLog.getDateForTime(logs, carrier, at('2024-03-09T00:00Z'))).toBe('2024-03-09')
})

test('events are found across logs', () => {
  const first = change(OnDuty, '2024-03-08T12:00Z')
  const replaced = change(Driving, '2024-03-08T13:00Z', {
    eventRecordStatus: EventRecordStatus.InactiveChanged,
  })
  const unidentified = change(Driving, '2024-03-09T12:00Z', { isUnidentified: true })
  const last = change(OffDuty, '2024-03-09T14:00Z')
  const logs = [
    makeLog('2024-03-08', [first, replaced]),
    makeLog('2024-03-09', [unidentified, last]),
  ]
  const any = () => true

  // An event at exactly the given time is left out unless the last argument is true.
  expect(DailyLog.findLastEvent(logs, last.eventDateTime, any)).toBe(unidentified)
  expect(DailyLog.findLastEvent(logs, last.eventDateTime, any, true)).toBe(last)
  // 08:00Z is within the second log but before its first event, so the search has to go back into
  // the first log. It returns the replaced event because the predicate accepts inactive ones too.
  expect(DailyLog.findLastEvent(logs, at('2024-03-09T08:00Z'), any)).toBe(replaced)
  expect(DailyLog.findNextEvent(logs, replaced.eventDateTime, any)).toBe(unidentified)
  expect(DailyLog.findNextEvent(logs, last.eventDateTime, any)).toBeNull()
  // The replaced and the unidentified event both lie in between, but neither is active for the
  // driver.
  expect(DailyLog.findActiveEventAfterTime(logs, first.eventDateTime)).toEqual({
    event: last,
    eventDailyLog: logs[1],
  })
  expect(DailyLog.findLastActiveEventBeforeDate(logs, '2024-03-09').event).toBe(first)
  const range = [first.eventDateTime, last.eventDateTime] as const
  // The range excludes its start and includes its end: `first` is missing although it lies exactly
  // on the start, while `last` is present.
  expect(DailyLog.getEventsInTimeRange(logs, ...range)).toEqual([replaced, unidentified, last])
  expect(DailyLog.getActiveEventsInTimeRange(logs, ...range)).toEqual([last])
})

test('a log returns the status, use type, malfunctions and diagnostics at a time', () => {
  const log = makeLog(
    '2024-03-08',
    [
      change(Driving, '2024-03-08T12:00Z'),
      new UseTypeChange({ eventCode: 2, eventDateTime: at('2024-03-08T12:00Z') }),
      ...[1, 3, 2].map(
        (eventCode, hour) =>
          new Malfunction({
            eventCode,
            eventDateTime: at('2024-03-08T13:00Z').add({ hours: hour }),
            malfunctionDiagnosticCode: eventCode === 3 ? '4' : 'P',
          }),
      ),
    ],
    { initialActiveMalfunctions: ['T'] },
  )
  // No event precedes this time, so the log's initial duty status applies.
  expect(log.getDutyStatusAt(at('2024-03-08T11:59Z'))).toBe(OffDuty)
  expect(log.getDutyStatusAt(at('2024-03-08T12:00Z'))).toBe(Driving)
  expect(log.getEventUseType(log.eldEvents[0])).toBe(EventCode.UseTypeChange.YardMoves)
  // The condition from the start of the day stays in effect next to the new one. At 15:00Z, code 2
  // clears 'P' and leaves 'T', which no event clears.
  expect(log.getMalfunctionsAt(at('2024-03-08T13:00Z'))).toEqual(['T', 'P'])
  expect(log.getMalfunctionsAt(at('2024-03-08T15:00Z'))).toEqual(['T'])
  expect(log.getDiagnosticsAt(at('2024-03-08T15:00Z'))).toEqual(['4'])
})

test('vehicles are listed in the order in which they were driven, and their miles count once', () => {
  const events = ['1', '1', '2', null, '1'].map((vehicleInstanceId, hour) =>
    change(Driving, `2024-03-08T1${hour}:00Z`, { vehicleInstanceId }),
  )
  const vehicles = [
    new DailyLogVehicle({
      instanceId: '1',
      initialTripVehicleMiles: 5,
      currentTripVehicleMiles: 25,
      initialTotalVehicleMiles: 0,
      currentTotalVehicleMiles: 99,
    }),
    new DailyLogVehicle({
      instanceId: '2',
      initialTripVehicleMiles: 5,
      initialTotalVehicleMiles: 100,
      currentTotalVehicleMiles: 107,
    }),
    new DailyLogVehicle({
      instanceId: '3',
      initialTripVehicleMiles: 0,
      currentTripVehicleMiles: 9,
    }),
  ]
  const log = makeLog('2024-03-08', events, { vehicles })
  // The event without a vehicle is dropped before neighbors are compared, and then repeats in a
  // row are merged: 1, 1, 2, 1 becomes 1, 2, 1.
  expect(log.activeVehicles.map(vehicle => vehicle.instanceId)).toEqual(['1', '2', '1'])
  // Vehicle 1 adds 25 - 5 = 20 trip miles, once, despite its two entries and its total of 99.
  // Vehicle 2 has no current trip miles, so its total counts: 107 - 100 = 7. Vehicle 3 has no
  // event in the log and adds nothing.
  expect(log.getMilesDriven()).toBe(27)
})

test('an active lock covers its time and its header fields', () => {
  const lock = new DailyLogLock({
    isActive: true,
    startTime: at('2024-03-08T12:00Z'),
    endTime: at('2024-03-08T13:00Z'),
    headerFields: ['co_driver'],
  })
  const log = makeLog('2024-03-08', [], { locks: [lock] })
  const times = ['11:59', '12:00', '13:00'].map(time => at(`2024-03-08T${time}Z`))
  // The start of a lock is locked, but its end is not.
  expect(times.map(time => DailyLog.isLockedAtTime([log], time))).toEqual([false, true, false])
  // Callers pass the name of the field, while the lock stores the serialized name, `co_driver`.
  expect(log.isHeaderFieldLocked('coDriver')).toBe(true)
  expect(log.isHeaderFieldLocked('driver')).toBe(false)
  expect(() => log.isHeaderFieldLocked('users')).toThrow('invalid header field name=users')
})

test('changes to the header are found in the profile and in change requests', () => {
  const log = makeLog('2024-03-08')
  const moved = carrier.clone({ name: 'Acme Inc.', timezone: 'US/Pacific', startTime: '00:00:00' })
  // The time zone and the start of the day differ as well, but they are not among the edits,
  // because a log keeps those that it was created with.
  expect(log.getHeaderFieldEditsFromUser(new User({ firstName: 'Ann' }), moved)).toEqual({
    'driver.firstName': 'Ann',
    'driver.hosRulesMode': 'FMCSA',
    'carrier.name': 'Acme Inc.',
  })
  const user = new User({ firstName: 'Ann', version: 1 })
  const begun = log.clone({ driver: DailyLogDriver.fromUser(user) })
  // Only the version differs here, and that alone must not count as an edit.
  expect(begun.getHeaderFieldEditsFromUser(user.clone({ version: 2 }), carrier)).toEqual({})

  const read = DailyLog.headerFieldFromBackendChangeRequest
  expect(read({ field: 'driver.first_name', value: 'Ann' }).field).toBe('driver.firstName')
  expect(read({ field: 'co_driver', value: { first_name: 'Bo' } })).toEqual({
    field: 'coDriver',
    value: new DailyLogCoDriver({ firstName: 'Bo' }),
  })
  expect(() => read({ field: 'users', value: null })).toThrow('field=users is not a valid header')
  // A co-driver without any filled field counts as none.
  expect(DailyLog.fromBackend({ ...log.toBackend(), co_driver: { id: null } }).coDriver).toBeNull()
  const { trailer_info, ...silent } = log.toBackend()
  expect(DailyLog.fromBackend(silent).trailerInfo).toBe('')
})

test('the duty status history merges equal statuses and drops old blocks', () => {
  const days = [1, 2, 3, 4, 5, 6]
  const log = makeLog('2024-03-01')
  const events = days.flatMap(day => [
    change(Driving, `2024-03-0${day}T12:00Z`),
    change(Driving, `2024-03-0${day}T13:00Z`),
    change(OffDuty, `2024-03-0${day}T20:00Z`),
  ])
  // Adding the events one by one shows that equal statuses also merge across calls. Each day's
  // second driving event adds no block, so 18 events give 6 × 2 = 12 blocks.
  const history = events.reduce(
    (result, event) => result.updateWithEvents([event], log),
    DSHistory.initialize(log.startTime, carrier),
  )
  expect(history.blocks).toHaveLength(12)
  expect(history.endTime).toEqual(at('2024-03-06T20:00Z'))

  const later = history.updateWithEvents([change(Driving, '2024-03-20T12:00Z')], log)
  // Sixteen days before 2024-03-20 is 2024-03-04, which starts at 07:00Z. The off-duty block from
  // the evening before is kept because it lasted past that time; the blocks before it are dropped.
  expect(later.blocks.at(-1)?.startTime).toEqual(at('2024-03-03T20:00Z'))
  const muchLater = later.updateWithEvents([change(OffDuty, '2024-06-20T12:00Z')], log)
  // By now only the newest block starts after the cutoff, so the minimum count decides what
  // remains.
  expect(muchLater.blocks).toHaveLength(DSHistory.MinBlockCount)

  expect(() => history.updateWithEvents([events[0]], log)).toThrow(
    'new ELD event is older than DSHistory.endTime',
  )
})

test('deserialized histories share equal blocks, but not different ones', () => {
  const log = makeLog('2024-03-01')
  const read = (...codes: number[]) => {
    const events = codes.map((code, hour) => change(code, `2024-03-01T1${hour}:00Z`))
    const history = DSHistory.initialize(log.startTime, carrier).updateWithEvents(events, log)
    const result = Model.deserialize(Model.serialize(history), DSHistory)
    expect(result.equals(history)).toBe(true)
    return result.blocks
  }
  const [blocks, edited] = [read(Driving, OnDuty), read(Driving, OffDuty)]
  // `toBe` compares identity: the driving block has the same start and status in both histories,
  // so the second read must return the same object.
  expect(edited[1]).toBe(blocks[1])
  // These two blocks start at the same time but differ in status. Sharing by start time alone
  // would bring back the status from before the edit.
  expect(edited[0]).not.toBe(blocks[0])
})

test('a log returns its history up to a time, including events that the ELD timed slightly early', () => {
  const log = makeLog('2024-03-08', [
    change(OnDuty, '2024-03-08T06:50Z'),
    change(Driving, '2024-03-08T12:00Z'),
  ])
  // The log starts at 07:00Z, so its first event is ten minutes early. It still counts, as that is
  // within the allowed clock drift.
  expect(log.computeDSHistory().blocks.map(block => block.dutyStatus)).toEqual([Driving, OnDuty])
  expect(log.computeDSHistory(at('2024-03-08T11:00Z')).blocks).toHaveLength(1)
  // The whole history is computed once per log object and then reused.
  expect(log.computeDSHistory()).toBe(log.computeDSHistory())

  // An event that is earlier than the history counts from the history's end. Otherwise, the next
  // log could not be created.
  const initialDSHistory = DSHistory.initialize(at('2024-03-08T06:59Z'), carrier)
  const later = log.clone({ initialDSHistory }).computeDSHistory()
  // The block starts at 06:59Z, neither at the event's own 06:50Z nor at the log's start.
  expect(later.blocks.at(-1)).toMatchObject({
    dutyStatus: OnDuty,
    startTime: initialDSHistory.endTime,
  })
  // With the order reversed, the on-duty event follows the drive at 12:00Z and is moved up to that
  // time. Blocks are listed newest first, so it comes before the drive.
  const disordered = log.clone({ eldEvents: log.eldEvents.toReversed() }).computeDSHistory()
  expect(disordered.blocks.map(block => block.dutyStatus)).toEqual([OnDuty, Driving])
})
