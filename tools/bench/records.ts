/*
 * Compares `RawData.fromRow` with a copy written by hand, on the same 10,000 rows. The rows hold
 * flags as 0 and 1, and times and a list as text, and the copy by hand converts these, so that it
 * isn't just a cheap clone. The two take turns, and the best round of each goes into the ratio.
 */
import { parseInstant } from 'app/core/time/instant'
import { RawData, RawDataType } from 'app/models/vehicle/RawData'

const count = 10_000

/** Compares records that are read from rows with plain objects that are copied by hand. */
export async function bench(report: (line: string) => void) {
  // The rows are made before any clock starts and are shared by both runs, so neither run may
  // change them.
  const rows = Array.from({ length: count }, (_, index) => makeRow(index))
  const [hand, records] = fastest([
    () => rows.map(copyByHand),
    () => rows.map(row => RawData.fromRow(row)),
  ])
  report(
    `${count} records from rows: ${records.toFixed(1)} ms, by hand ${hand.toFixed(1)} ms, ratio ${(records / hand).toFixed(2)}`,
  )
}

function makeRow(index: number) {
  // Months count from zero and rows are a second apart, so index 90 is 00:01:30 UTC on 10 March
  // 2024.
  const time = new Date(Date.UTC(2024, 2, 10) + index * 1000).toISOString()
  return {
    id: index + 1,
    remoteId: null,
    deviceId: 1,
    vehicleId: 1,
    type: RawDataType.Partial,
    vin: '1M8GDM9AXKP042788',
    time,
    duration: null,
    rpm: 1450,
    speed: 88.5,
    inMotion: 1,
    odometer: 240_512.3 + index / 40,
    odometerFromMIL: 0,
    tripDistance: index / 40,
    engineHours: 8124.2,
    tripEngineHours: 2.4,
    engineRunning: 1,
    batteryVoltage: 13.9,
    gpsDateTime: time,
    gpsLat: 41.8781,
    gpsLon: -87.6298,
    gpsSpeed: 88.1,
    gpsHeading: 271,
    gpsNumSats: 9,
    gpsAlt: 181,
    gpsDOP: 1.1,
    seqGen: 1,
    seqNo: index,
    firmwareVersion: '1.0.11.4,2.3',
    fuelLevel1: 63,
    fuelLevel2: null,
    dtcType: null,
    dtc: '[1056]',
    mil: 0,
  }
}

/**
 * The spread copies each column first, and the keys after it replace those that need converting.
 * Moving the spread to the end would bring the raw values back.
 */
function copyByHand(row: ReturnType<typeof makeRow>) {
  return Object.freeze({
    ...row,
    time: parseInstant(row.time),
    inMotion: Boolean(row.inMotion),
    odometerFromMIL: Boolean(row.odometerFromMIL),
    engineRunning: Boolean(row.engineRunning),
    gpsDateTime: parseInstant(row.gpsDateTime),
    dtc: JSON.parse(row.dtc),
    mil: Boolean(row.mil),
  })
}

/** Returns each run's best time in milliseconds. Runs take turns, so both use a warm machine. */
function fastest(runs: (() => unknown)[]) {
  const times = runs.map(() => Number.POSITIVE_INFINITY)
  for (let round = 0; round < 10; round++) {
    for (const [index, run] of runs.entries()) {
      const start = performance.now()
      run()
      // The minimum drops rounds slowed by compilation or garbage collection: 9, 6 and 7 ms give
      // 6. Starting from infinity lets the first round set the value.
      times[index] = Math.min(times[index], performance.now() - start)
    }
  }
  return times
}
