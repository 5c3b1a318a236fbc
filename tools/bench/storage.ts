/*
 * Measures two costs of local storage: opening a database with a year of logs compared with an
 * empty one, and looking up place names. Both databases are built once in a temporary folder and
 * then opened in turn, and the best time of each counts. Logs and events are saved through the
 * app's own actions, while a single raw data row is multiplied in SQL. The lookups are timed first
 * together with the initialization, then many times for each position.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DailyLog } from 'app/models/DailyLog'
import { AddEldEvent } from 'app/models/DailyLogEvents'
import { Device } from 'app/models/Device'
import { DutyStatusChange } from 'app/models/ELDEvents'
import { RawData, RawDataType } from 'app/models/RawData'
import { User } from 'app/models/User'
import { GeoDatabase } from 'app/services/GeoDatabase'
import { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { saveUser } from 'app/services/localStorage/accounts'
import { saveRawData } from 'app/services/localStorage/rawData'
import { insertModels } from 'app/services/localStorage/records'
import { saveDevice } from 'app/services/localStorage/vehicles'

const rounds = 10
const days = 365
/**
 * Over 365 days this makes 7,300 events.
 */
const eventsADay = 20
const rawDataRows = 500_000

/**
 * Midnight at UTC-6. As the days are steps of 24 hours, every log starts at 06:00Z.
 */
const firstDay = Temporal.Instant.from('2024-01-01T06:00Z')

export async function bench(report: (line: string) => void) {
  await benchOpening(report)
  await benchPlaces(report)
}

/** A full database beside an empty one. */
async function benchOpening(report: (line: string) => void) {
  const folder = mkdtempSync(join(tmpdir(), 'storage-bench-'))
  const paths = ['empty', 'full'].map(name => join(folder, name))
  for (const path of paths) {
    // This first opening is not timed, so the rounds below open files that already exist.
    const db = await openDatabase(path)
    if (path === paths[1]) await fill(db)
    await db.close()
  }

  const times = paths.map(() => Number.POSITIVE_INFINITY)
  for (let round = 0; round < rounds; round++) {
    // Alternates between the databases within a round, so that a slow spell of the computer
    // doesn't hit just one of them.
    for (const [index, path] of paths.entries()) {
      const start = performance.now()
      const db = await openDatabase(path)
      // The clock stops before `close`, which is not part of the figure.
      times[index] = Math.min(times[index], performance.now() - start)
      await db.close()
    }
  }
  rmSync(folder, { recursive: true })
  const [empty, full] = times
  report(
    `opening a year of logs and ${rawDataRows} raw data rows: ${full.toFixed(1)} ms, an empty database ${empty.toFixed(1)} ms, ratio ${(full / empty).toFixed(2)}`,
  )
}

async function openDatabase(path: string) {
  const db = new AppDatabase(path)
  await db.initialize()
  return db
}

function fill(db: AppDatabase) {
  return db.dispatch(async tx => {
    // Logs, events and raw data name user 1 and device 1, so these two are saved before them into
    // the empty database.
    await tx.dispatch(saveUser(new User()))
    await tx.dispatch(saveDevice(new Device()))
    const logs = Array.from({ length: days }, (_, day) => makeLog(day))
    await tx.dispatch(insertModels(logs))
    await tx.dispatch(insertModels(logs.flatMap(makeLogEvents)))

    await tx.dispatch(saveRawData([rawData]))
    // SQLite copies no constraints with CREATE TABLE AS, so the copy accepts a null `id`. When a
    // null goes into an integer primary key, SQLite assigns the next number itself.
    await tx.executeSql('CREATE TEMP TABLE sample AS SELECT * FROM rawData')
    await tx.executeSql('UPDATE sample SET id = NULL')
    // Counts from 2 because the row saved above is the first: a count of 4 would add copies 2, 3
    // and 4. The count must be at least 2, as the first copy is made without a check.
    await tx.executeSql(
      `WITH RECURSIVE copy(no) AS (SELECT 2 UNION ALL SELECT no + 1 FROM copy WHERE no < @count)
      INSERT INTO rawData SELECT sample.* FROM copy, sample`,
      [rawDataRows],
    )
  })
}

/**
 * The highest sequence number of the day is 20 for day 0 and 40 for day 1. `makeLogEvents` counts
 * down from it, to 1 and 21, so no number occurs twice.
 */
function makeLog(day: number) {
  const startTime = firstDay.add({ hours: 24 * day })
  return new DailyLog({
    userId: 1,
    date: startTime.toString().slice(0, 10),
    startTime,
    endTime: startTime.add({ hours: 24 }),
    sourceSequenceNo: (day + 1) * eventsADay,
    eldEvents: Array.from({ length: eventsADay }, (_, index) => makeEldEvent(startTime, index)),
  })
}

/**
 * The events are an hour apart, from hour 0 to 19, and their codes go round from 1 to 4: index 5
 * gets code 2.
 */
function makeEldEvent(dayStart: Temporal.Instant, index: number) {
  return new DutyStatusChange({
    eventDateTime: dayStart.add({ hours: index }),
    eventCode: 1 + (index % 4),
    latitude: 41.88,
    longitude: -87.63,
    locationDescription: '6mi N TX Austin',
  })
}

function makeLogEvents({ date, eldEvents, sourceSequenceNo }: DailyLog) {
  return eldEvents.map(
    (payload, index) =>
      new AddEldEvent({ userId: 1, date, sequenceNo: sourceSequenceNo - index, payload }),
  )
}

/**
 * Stands below `fill`, which is fine as long as `fill` runs only after the module has loaded.
 */
const rawData = new RawData({
  deviceId: 1,
  type: RawDataType.Partial,
  vin: '1M8GDM9AXKP042788',
  time: firstDay,
  rpm: 1450,
  speed: 88.5,
  odometer: 240_512.3,
  engineHours: 8124.2,
  engineRunning: true,
  gpsDateTime: firstDay,
  gpsLat: 41.8781,
  gpsLon: -87.6298,
  seqGen: 1,
  seqNo: 1,
  firmwareVersion: '1.0.11.4,2.3',
})

/** In a city, on an empty road and by the border. */
async function benchPlaces(report: (line: string) => void) {
  const geodb = new GeoDatabase('geo.db')
  const start = performance.now()
  geodb.initialize()
  await geodb.findGeoLocation(30.1, -97)
  report(`first place name: ${(performance.now() - start).toFixed(1)} ms`)
  for (const [latitude, longitude] of positions) {
    const [ms, name] = await measure(() => geodb.findGeoLocation(latitude, longitude))
    report(`place name: ${ms.toFixed(3)} ms (${name})`)
  }
}

const positions = [
  [40.75, -73.98],
  [39.5, -116.5],
  [32.5, -117],
]

/** The best time of many, once everything is warm. */
async function measure<T>(work: () => Promise<T>): Promise<[ms: number, result: T]> {
  let best = Number.POSITIVE_INFINITY
  for (let i = 0; i < 500; i++) {
    const start = performance.now()
    await work()
    best = Math.min(best, performance.now() - start)
  }
  // One more call gets the result, so keeping it costs nothing in the timed ones.
  return [best, await work()]
}
