/*
 * Checks how a module's stored records become driving blocks and events, and how these are divided
 * between the driver's log and proposals. Short texts are parsed into records and logs, and the
 * records go one by one through a RecordWalk. Tests of the blocks look at the walk as it is then,
 * while tests of the division first end it at a given present and pass it to shareEvents. The
 * resulting events are turned back into text, so that expectations read like the input.
 */
import { isBefore } from 'app/core/time/instant'
import { RawData, RawDataType } from 'app/models/vehicle/RawData'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { localTime, makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { expect, test } from 'vitest'
import type { DailyLog } from '../DailyLog'
import { DailyLogVehicle } from '../DailyLogParts'
import { DriverLoginLogout, type ELDEvent, EngineStartStop, UseTypeChange } from '../ELDEvents'
import { EventCode, EventRecordOrigin } from '../eldEventCodes'
import { RecordWalk, shareEvents } from '.'

/**
 * Words that aren't listed here, and numbers, become partial records. A misspelled word would
 * therefore pass silently as a partial record with speed 0.
 */
const types: Record<string, string> = {
  on: RawDataType.EngineOn,
  off: RawDataType.EngineOff,
  go: RawDataType.MotionStart,
  stop: RawDataType.MotionStop,
  found: RawDataType.Connect,
  lost: RawDataType.Disconnect,
  power: RawDataType.PowerOn,
}

const at = (time: string) => localTime(`2024-01-15 ${time}`)

/**
 * Reads records such as "10:00 go, 10:05 88, 10:10 stop". A number is the speed of a partial
 * record.
 */
function readRecords(text: string, values: ConstructorParameters<typeof RawData>[0] = {}) {
  return text.split(', ').map((record, index) => {
    // Without a third part, the position serves as the record number, so the numbers have no
    // jumps. In "11:00 60 3" the number is given explicitly.
    const [time, kind, seqNo = index] = record.split(' ')
    // A lost connection needs a speed, because it only counts as lost on a drive if the truck was
    // moving. For other words the number is NaN, which becomes 0 below.
    const speed = kind === 'lost' ? 88 : Number(kind)
    // The firmware level 86 is above the counting level of 27, so long pauses count as missing
    // records. The given values come last and can override any of these defaults, even the time.
    return new RawData({
      type: types[kind] ?? RawDataType.Partial,
      time: at(time),
      seqGen: 1,
      seqNo: Number(seqNo),
      speed: speed || 0,
      rpm: 1200,
      engineRunning: kind !== 'off',
      odometer: 1000,
      engineHours: 10,
      firmwareVersion: '86,1,4',
      ...values,
    })
  })
}

/**
 * The keys are event type and event code. An event that isn't listed would appear as "undefined"
 * in the text and make the comparison fail.
 */
const codes: Record<string, string> = {
  '1/3': 'driving',
  '1/4': 'on duty',
  '2/1': 'hourly',
  '6/1': 'power-up',
  '6/3': 'shut-down',
}

const describe = (events: readonly ELDEvent[]) =>
  events
    .map(({ eventCode, eventDateTime, eventType }) => {
      const time = eventDateTime.toZonedDateTimeISO('America/Chicago').toPlainTime()
      // Seconds are only shown if there are any, so that an end such as 10:29:59 can't be mistaken
      // for 10:30.
      const text = time.toString({ smallestUnit: time.second ? 'second' : 'minute' })
      return `${text} ${codes[`${eventType}/${eventCode}`]}`
    })
    .join(', ')

/**
 * Returns the logs of a driver who was off duty until the first of the changes, such as "08:00
 * driving".
 */
function makeLogsOf(changes = '', eventRecordOrigin: number = EventRecordOrigin.Automatic) {
  const day = readChanges(`2024-01-15 00:00 off${changes && `, ${changes}`}`)
  // The origin applies to the whole day. It matters because shareEvents may replace automatic
  // status changes, but has to respect those that the driver has entered.
  return makeLogs(day, at('23:00').epochMilliseconds).map(log =>
    log.clone({ eldEvents: log.eldEvents.map(event => event.clone({ eventRecordOrigin })) }),
  )
}

function walk(
  records: readonly RawData[],
  surroundings: Partial<ConstructorParameters<typeof RecordWalk>[0]> = {},
) {
  const result = new RecordWalk({
    vehicle: null,
    engineStart: null,
    disconnectTime: null,
    logs: makeLogsOf(),
    ...surroundings,
  })
  // The walk isn't ended here, so a drive that is still in progress stays in its events and isn't
  // among its blocks yet.
  for (const record of records) result.take(record)
  return result
}

/**
 * Tests spread their expectations over this, so a part that they don't mention has to be empty.
 */
const nothing = { own: '', replaced: '', proposed: [] as string[] }

function share(result: RecordWalk, logs: readonly DailyLog[], now: string, earliest = '00:00') {
  // The walk has to be ended first, because shareEvents reads the blocks and events that it leaves
  // behind. How long the last record is ago decides whether a drive is still in progress.
  result.end(at(now))
  // Tests with another truck use module 2 and VIN B, since both have to differ from these.
  const vehicle = { loggerRemoteId: '1', vehicleVin: 'A' }
  const shares = shareEvents(result, { logs, earliest: at(earliest), now: at(now), vehicle })
  return {
    own: describe(shares.own),
    replaced: describe(shares.replaced.map(({ event }) => event)),
    proposed: shares.proposed.map(({ events }) => describe(events)),
  }
}

// The jump cases lie on both sides of the limit: from 100 to 104 nothing is missing, but 105 is
// more than 4 ahead and splits the drive. A jump from 101 to 900 is accepted between a connection
// and its loss on a drive, as the phone received those records. From a departure to a loss, the
// same kind of jump is a gap, which leaves a first block without any length.
test.each([
  [
    'a stretch of driving',
    '10:00 go, 10:20 60, 10:40 60, 11:00 60, 11:30 stop',
    ['10:00 driving, 11:00 hourly, 11:30 on duty'],
  ],
  [
    'a missing record',
    '10:00 go, 10:20 60, 11:00 60 3, 11:30 stop',
    ['10:00 driving, 10:20 on duty', '11:00 driving, 11:30 on duty'],
  ],
  [
    'a whole morning',
    '07:55 on, 08:00 go, 08:30 88, 08:55 88, 09:00 88, 09:10 stop, 09:13 go, 09:45 88, 09:50 stop, 10:20 off',
    ['07:55 power-up, 08:00 driving, 09:00 hourly, 09:50 on duty, 10:20 shut-down'],
  ],
  [
    'a stop of five minutes',
    '10:00 go, 10:10 stop, 10:15 go, 10:20 stop',
    ['10:00 driving, 10:10 on duty', '10:15 driving, 10:20 on duty'],
  ],
  [
    'record numbers that jump',
    '10:00 go 100, 10:01 60 105, 10:02 60 106',
    ['10:00 driving, 10:00 on duty'],
  ],
  [
    'a short connection during a drive',
    '10:00 go 100, 10:01 found 101, 10:20 lost 900, 10:25 stop 901',
    ['10:00 driving, 10:25 on duty'],
  ],
  [
    'a departure that the module stored although a phone was connected',
    '10:00 go 100, 10:20 lost 900, 10:25 stop 901',
    ['10:00 driving, 10:00 on duty', '10:20 driving, 10:25 on duty'],
  ],
  ['record numbers that hardly jump', '10:00 go 100, 10:01 60 104, 10:02 60 106', []],
  ['a module that loses its power', '10:00 go, 10:10 power', ['10:00 driving, 10:10 on duty']],
  [
    'an engine that is shut down before a stop is recorded',
    '10:00 go, 10:10 off',
    ['10:00 driving, 10:10 shut-down, 10:10 on duty'],
  ],
  ['a slow truck', '10:00 8, 10:05 8', []],
])('stored records are turned into the right driving blocks for %s', (_, records, blocks) => {
  expect(walk(readRecords(records)).blocks.map(({ events }) => describe(events))).toEqual(blocks)
})

// In the second case, the log already shows driving before 10:00, so the departure isn't added
// again, and only the later changes are replaced. In the last case, the engine start at 07:50 is
// 50 minutes after one drive and 70 before the next, so it joins the earlier one. For the shutdown
// at 08:10 it is the other way round.
test.each([
  ['continues belongs to the driver', '10:00 go, 10:20 60', '', '10:25', { own: '10:00 driving' }],
  [
    'continues replaces what was recorded automatically',
    '10:00 go, 10:20 60',
    '09:00 driving, 10:05 on, 10:10 driving, 10:12 on',
    '10:25',
    { replaced: '10:05 on duty, 10:10 driving, 10:12 on duty' },
  ],
  [
    'ended with an old record is only proposed',
    '10:00 go, 10:20 60',
    '',
    '10:31',
    { proposed: ['10:00 driving, 10:20 on duty'] },
  ],
  [
    'is partly in the log is only proposed for the rest',
    '10:00 go, 10:20 60, 10:30 stop',
    '09:00 driving, 10:10 on',
    '12:00',
    { proposed: ['10:10 driving, 10:30 on duty'] },
  ],
  [
    'is already in the log is not proposed',
    '10:00 go, 10:20 stop',
    '09:00 driving, 10:30 on',
    '12:00',
    {},
  ],
  [
    'is already in the log only adds its missing engine events',
    '10:00 go, 10:20 stop, 10:21 off, 11:00 on, 11:05 off',
    '09:00 driving, 10:30 on',
    '12:00',
    { own: '10:21 shut-down, 11:00 power-up, 11:05 shut-down' },
  ],
  [
    'is not in the log is proposed with engine events that are left over from earlier driving',
    '10:00 go, 10:20 stop, 10:21 off, 11:10 on, 11:20 go, 11:30 stop',
    '09:00 driving, 10:30 on',
    '12:00',
    { proposed: ['10:21 shut-down, 11:10 power-up, 11:20 driving, 11:30 on duty'] },
  ],
  [
    'is proposed includes the nearest engine events',
    '05:50 on, 05:51 off, 06:00 go, 06:30 60, 07:00 stop, 07:50 on, 08:10 off, 09:00 go, 09:20 stop, 11:30 on',
    '',
    '12:00',
    {
      own: '11:30 power-up',
      proposed: [
        '05:50 power-up, 05:51 shut-down, 06:00 driving, 07:00 on duty, 07:50 power-up',
        '08:10 shut-down, 09:00 driving, 09:20 on duty',
      ],
    },
  ],
])('driving that %s', (_, records, changes, now, expected) => {
  const logs = makeLogsOf(changes)
  expect(share(walk(readRecords(records), { logs }), logs, now)).toEqual({
    ...nothing,
    ...expected,
  })
})

// The entry at 10:10 lies between the departure and the present, so the drive can't be fitted into
// the log. It is closed with an on duty event at 10:25, the present, and proposed as a whole.
test('driving is only proposed if the driver has entered something else for that time', () => {
  const logs = makeLogsOf('10:10 on', EventRecordOrigin.DriverEdit)
  const result = walk(readRecords('10:00 go, 10:20 60'), { logs })
  expect(share(result, logs, '10:25')).toEqual({
    ...nothing,
    proposed: ['10:00 driving, 10:25 on duty'],
  })
})

test.each([null, at('08:30')])(
  'a departure is recorded even if the driver has already entered driving',
  disconnectTime => {
    // The entry at 08:10 is older than the departure at 08:31, so there is nothing to replace and
    // no conflict. Driving that the driver has entered doesn't make the recorded departure
    // redundant.
    const logs = makeLogsOf('08:10 driving', EventRecordOrigin.DriverEdit)
    const result = walk(readRecords('08:31 go, 08:35 88'), { logs, disconnectTime })
    expect(share(result, logs, '08:36')).toEqual({ ...nothing, own: '08:31 driving' })
  },
)

test('driving is proposed completely if the driver had another truck at the time', () => {
  const records = readRecords('10:00 go, 10:20 60, 10:30 stop')
  // The events need the instance ID of the vehicle, because it is the link by which
  // isFromOtherTruck finds the module and the VIN.
  const proposeAfter = (loggerRemoteId: string, vehicleVin: string) => {
    const vehicle = new DailyLogVehicle({ instanceId: 'a', loggerRemoteId, vehicleVin })
    const logs = makeLogsOf('09:00 driving, 10:10 on').map(log =>
      log.clone({
        vehicles: [vehicle],
        eldEvents: log.eldEvents.map(event => event.clone({ vehicleInstanceId: 'a' })),
      }),
    )
    return share(walk(records, { logs }), logs, '12:00').proposed
  }
  // Module and VIN both differ, so the logged driving from 09:00 to 10:10 says nothing about this
  // truck, and no part of the drive is left out.
  expect(proposeAfter('2', 'B')).toEqual(['10:00 driving, 10:30 on duty'])
  // The truck is the same, but it has another module now.
  expect(proposeAfter('2', 'A')).toEqual(['10:10 driving, 10:30 on duty'])
})

// The four engine records are the same in each case. The login code is 1 for a login and 2 for a
// logout at 09:00. After a logout, the start and shutdown from 10:00 to 10:20 are left out, while
// the shutdown at 09:30 still belongs to the driver.
test.each([
  ['was logged in', '1', 1, '09:30 shut-down, 10:00 power-up, 10:20 shut-down, 11:50 power-up'],
  ['had logged out', '1', 2, '09:30 shut-down, 11:50 power-up'],
  ['had another truck', '2', 1, '11:50 power-up'],
])('the right engine events are recorded for a driver who %s', (_, loggerRemoteId, login, own) => {
  // The VIN has to change together with the module. Otherwise the vehicle would still count as the
  // same truck.
  const vehicleVin = loggerRemoteId === '1' ? 'A' : 'B'
  const logs = makeLogsOf().map(log =>
    log.clone({
      vehicles: [new DailyLogVehicle({ instanceId: 'a', loggerRemoteId, vehicleVin })],
      eldEvents: [
        new EngineStartStop({ eventCode: 1, eventDateTime: at('08:00'), vehicleInstanceId: 'a' }),
        new DriverLoginLogout({ eventCode: login, eventDateTime: at('09:00') }),
      ],
    }),
  )
  const result = walk(readRecords('09:30 off, 10:00 on, 10:20 off, 11:50 on'), { logs })
  expect(share(result, logs, '12:00')).toEqual({ ...nothing, own })
})

test('an engine shutdown is recorded for the last driver of the truck, even if it restarts at once', () => {
  const [other, own] = [
    { instanceId: 'a', loggerRemoteId: '2', vehicleVin: 'B' },
    { instanceId: 'b', loggerRemoteId: '1', vehicleVin: 'A' },
  ].map(values => new DailyLogVehicle(values))
  // This start is already in the log, 30 seconds after the stored shutdown. It must not keep the
  // shutdown from being added.
  const start = new EngineStartStop({ eventCode: 1, eventDateTime: at('10:21:30') })
  const logs = makeLogsOf('08:00 driving, 08:30 on, 09:00 driving, 10:30 on').map(log => {
    // The driver changes trucks at 09:00 sharp: the driving that starts then already belongs to
    // the truck with the module.
    const getVehicle = ({ eventDateTime }: ELDEvent) =>
      isBefore(eventDateTime, at('09:00')) ? other : own
    const eldEvents = [...log.eldEvents, start].map(event =>
      event.clone({ vehicleInstanceId: getVehicle(event).instanceId }),
    )
    return log.clone({ vehicles: [other, own], eldEvents })
  })
  const result = walk(readRecords('10:00 go, 10:20 stop, 10:21 off'), { logs })
  // The drive from 10:00 to 10:20 is covered by the logged driving from 09:00 to 10:30. With no
  // proposal to join, the shutdown goes into the driver's own log.
  expect(share(result, logs, '12:00')).toEqual({ ...nothing, own: '10:21 shut-down' })
})

test('driving that started before the recorded days is left out completely', () => {
  const logs = makeLogsOf()
  const result = walk(readRecords('10:00 go, 10:10 stop, 11:00 go, 11:10 stop'), { logs })
  // The first drive starts at 10:00, before the limit of 10:05. Its end at 10:10 is recent enough,
  // but is dropped as well, since a proposal needs all of its events to be recent.
  expect(share(result, logs, '12:00', '10:05')).toEqual({
    ...nothing,
    proposed: ['11:00 driving, 11:10 on duty'],
  })
})

// The hour until the next position counts from the logged driving at 08:10: a record at 09:05 is
// too early, one at 09:10 is due. In the last case, the stop at 08:31 ends the logged drive, while
// the drive at 07:00 is separate and has to be proposed.
test.each([
  ['nothing if the truck only drove on', '08:30 lost, 08:35 88, 09:05 88', nothing],
  ['a stop', '08:30 lost, 08:31 stop, 08:40 off', { own: '08:31 on duty, 08:40 shut-down' }],
  [
    'a position after an hour without one',
    '08:30 lost, 08:55 88, 09:10 88',
    { own: '09:10 hourly' },
  ],
  [
    'earlier driving that no phone recorded',
    '07:00 go, 07:10 stop, 08:31 stop',
    { own: '08:31 on duty', proposed: ['07:00 driving, 07:10 on duty'] },
  ],
])('after a lost connection, the stored records add %s', (_, records, expected) => {
  const logs = makeLogsOf('08:10 driving')
  const result = walk(readRecords(records), { logs, disconnectTime: at('08:30') })
  expect(share(result, logs, '09:15')).toEqual({ ...nothing, ...expected })
})

test('driving is split where the driver has started or ended a special use', () => {
  const logs = makeLogsOf().map(log => {
    const change = { eventCode: EventCode.UseTypeChange.APU, eventDateTime: at('10:30') }
    return log.clone({ eldEvents: [...log.eldEvents, new UseTypeChange(change)] })
  })
  const { blocks, events } = walk(readRecords('10:00 go, 10:20 60, 10:33 go'), { logs })
  // The first part ends one second before the change at 10:30, not at the last record of 10:20.
  // The second part starts with the next record, at 10:33, and is still in progress.
  expect(blocks.map(block => describe(block.events))).toEqual(['10:00 driving, 10:29:59 on duty'])
  expect(describe(events)).toBe('10:33 driving')
})

test('records are interpreted according to the module and its truck', () => {
  const rpmless = new Vehicle({ quirks: { rpmq: -1 } })
  // A speed of 9 without engine revolutions doesn't start a drive, unless the truck's quirk says
  // otherwise.
  expect(describe(walk(readRecords('10:00 9', { rpm: 0 })).events)).toBe('')
  expect(describe(walk(readRecords('10:00 9', { rpm: 0 }), { vehicle: rpmless }).events)).toBe(
    '10:00 driving',
  )
  // This older module doesn't regularly record that it is running.
  const older = { firmwareVersion: '26,1' }
  // Level 26 is just below the counting level, so even a pause of two hours isn't a gap, and the
  // drive isn't closed.
  expect(walk(readRecords('10:00 go, 12:00 60', older)).blocks).toEqual([])
  const time = Temporal.Instant.from('2016-01-01T00:00:00Z')
  // The time is too early to be right, so the record creates no event. The walk keeps it as
  // untimed instead.
  const { events, untimed } = walk(readRecords('10:00 go', { time }))
  expect([events, untimed?.type]).toEqual([[], 'motionstart'])
})
