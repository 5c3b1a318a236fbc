/*
 * Checks when the end of a drive in the log counts as a mere guess that the module's first stored
 * record disproves. Short entries are turned into events of a single log, which goes to
 * findGuessedEnd together with a first record and the module's identity. One table varies the
 * entries and the record where the guess must be found, the other where the end must be kept.
 */
import { localTime, makeLogs } from 'simulation/testing/hosLogs'
import { expect, test } from 'vitest'
import { DailyLogCoDriver, DailyLogVehicle } from '../DailyLogParts'
import * as ELDEvents from '../ELDEvents'
import { EventRecordOrigin } from '../eldEventCodes'
import { findGuessedEnd } from '.'

const { Automatic, DriverEdit } = EventRecordOrigin
const types = {
  driving: [ELDEvents.DutyStatusChange, 3],
  'on duty': [ELDEvents.DutyStatusChange, 4],
  position: [ELDEvents.IntermediateLog, 1],
  login: [ELDEvents.DriverLoginLogout, 1],
  logout: [ELDEvents.DriverLoginLogout, 2],
  signature: [ELDEvents.DriverCertification, 1],
} as const

type Entry = [time: string, type: keyof typeof types, miles?: number, origin?: number]

const at = (time: string) => localTime(`2024-01-15 ${time}`)

const drive: Entry[] = [['08:30', 'driving', 500]]
/**
 * The end comes one second after the last sign of the drive and repeats its 500 miles, which is
 * what marks it as a guess.
 */
const guess: Entry[] = [...drive, ['08:30:01', 'on duty', 500]]
/**
 * By default the record disproves the guess: it comes almost 50 minutes later, within the limit of
 * 67, with 46 more miles. The engine ran for 1 hour, not less than the 0.83 hours of silence minus
 * the tolerance of 0.2.
 */
const record = { time: '09:20', miles: 546, hours: 101, module: 'A', connected: ['08:00'] }

function find(
  entries: readonly Entry[],
  { time, miles, hours, module, connected }: typeof record,
  coDriver?: string,
) {
  const eldEvents = entries.map(([time, type, miles = null, origin = Automatic], index) => {
    const [Type, eventCode] = types[type]
    const values = { eventCode, eventDateTime: at(time), eventRecordOrigin: origin }
    const readings = { totalVehicleMiles: miles, totalEngineHours: 100 }
    // The sequence number is the position in the list, starting at 1, so a test can tell which
    // entry was found. The events belong to vehicle 'a', the first connection in the list.
    return new Type({ ...values, ...readings, sequenceNo: index + 1, vehicleInstanceId: 'a' })
  })
  const logs = makeLogs([[at('00:00').epochMilliseconds, 'off']], at('23:00').epochMilliseconds)
  const log = logs[0].clone({
    eldEvents,
    vehicles: connected.map(
      (time, index) =>
        new DailyLogVehicle({
          instanceId: 'ab'[index],
          loggerRemoteId: 'A',
          connectionStartTime: at(time),
        }),
    ),
    coDriver: coDriver ? new DailyLogCoDriver({ firstName: coDriver }) : null,
  })
  const first = { eventDateTime: at(time), totalVehicleMiles: miles, totalEngineHours: hours }
  return findGuessedEnd([log], first, { loggerRemoteId: module })?.sequenceNo
}

test.each<[string, Entry[], Partial<typeof record>]>([
  ['right after the start of the drive', guess, {}],
  ['if the driver has logged in on this phone since', [...guess, ['09:25', 'login']], {}],
  ['in a truck that does not count engine hours', guess, { hours: 100 }],
  ['if another phone had continued the drive', guess, { connected: ['08:35'] }],
  [
    'if the driver has chosen a status before connecting this phone',
    [...guess, ['09:10', 'on duty', 500, DriverEdit]],
    {},
  ],
  [
    'if the driver has signed the log since',
    [...guess, ['09:26', 'signature', 500, DriverEdit]],
    {},
  ],
  [
    'right after a position, if the truck stopped an hour later',
    [
      ['07:30', 'driving', 460],
      ['08:30', 'position', 500],
      ['08:30:01', 'on duty', 500],
    ],
    { time: '09:37' },
  ],
])('the end of a drive is recognized as a guess %s', (_, entries, news) => {
  // Takes the first "on duty", because a later one is the driver's own choice.
  const end = entries.findIndex(([, type]) => type === 'on duty') + 1
  expect(find(entries, { ...record, ...news })).toBe(end)
})

test.each<[string, Entry[], Partial<typeof record>, string?]>([
  ['the truck has not moved since', guess, { miles: 500 }],
  ['the engine was off for a while', guess, { hours: 100.5 }],
  ['the first phone would have recorded something else by then', guess, { time: '09:38' }],
  ['the first record is older', guess, { time: '08:30' }],
  ['the records come from another module', guess, { module: 'B' }],
  ['a phone has connected to the module since', guess, { connected: ['08:00', '08:40'] }],
  ['a co-driver may have continued the drive', guess, {}, 'Bob'],
  ['it has an odometer reading of its own', [...drive, ['08:30:01', 'on duty', 501]], {}],
  ['it is later than a guess would be', [...drive, ['08:31', 'on duty', 500]], {}],
  ['the driver has entered it', [...drive, ['08:30:01', 'on duty', 500, DriverEdit]], {}],
  [
    'the driver has entered the drive',
    [
      ['08:30', 'driving', 500, DriverEdit],
      ['08:30:01', 'on duty', 500],
    ],
    {},
  ],
  ['the driver has logged out since', [...guess, ['08:50', 'logout']], {}],
])('the end of a drive is kept if %s', (_, entries, news, coDriver) => {
  // The result is undefined rather than null because find reads the sequence number with optional
  // chaining.
  expect(find(entries, { ...record, ...news }, coDriver)).toBeUndefined()
})
