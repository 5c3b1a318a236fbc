/*
 * Checks the log readings calculated from a record and the state at engine start. The first table
 * covers `getReadings` with its fallbacks, the second `getLiveReadings` with the engine off. Both
 * measure from a fixed `now`.
 */
import { expect, test } from 'vitest'
import { RawData } from './RawData'
import { getLiveReadings, getReadings } from './readings'
import { Vehicle } from './Vehicle'

const now = Temporal.Instant.from('2024-03-10T12:00:00Z')
const start = { startTime: now.subtract({ minutes: 90 }), startOdometer: null, startHours: 1234.56 }

test.each([
  [{ odometer: 100_000.4, engineHours: 1234.56 }, {}, [62_137, 1234.6, null, 1.5]],
  [{ odometer: 100_000.4, engineHours: 1236 }, { startOdometer: 99_990 }, [62_137, 1236, 6, 1.4]],
  [{ tripDistance: 100, tripEngineHours: 2.25 }, { startOdometer: 1 }, [null, null, 62, 2.3]],
  [{ engineHours: 7 }, { startTime: null, startHours: null }, [null, 7, null, null]],
])(
  'the readings for the log are calculated from record and engine start, case %#',
  (values, changes, expected) => {
    const readings = getReadings(new RawData(values), { ...start, ...changes }, now)
    // Relies on the key order of the object that `getReadings` returns.
    expect(Object.values(readings)).toEqual(expected)
  },
)

test.each([
  ['before its engine has started', { startHours: 100 }, { engineHours: 100 }, 0],
  ['after a drive', { startHours: 100 }, { engineHours: 103.4 }, 3.4],
  // The module may have reported 0 hours when the engine started.
  ['after a drive without a first reading', { startHours: 0, tripEngineHours: 3.4 }, {}, 3.4],
])('a parked truck gains no engine hours %s', (_, values, record, expected) => {
  // If passed time counted while parked, the first case would give 4 hours instead of 0.
  const vehicle = new Vehicle({ startTime: now.subtract({ hours: 4 }), ...values })
  const parked = new RawData({ engineHours: 103.4, engineRunning: false, ...record })
  expect(getLiveReadings(parked, vehicle, now).tripEngineHours).toBe(expected)
})
