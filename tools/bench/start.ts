/*
 * Starts the app on three data folders of growing size, and reports the best start of each with
 * its ratio to the one before. A first pass fills the folders through the app's own database, and
 * ten rounds then start them in turn. Each app is ended before the next one starts, so two never
 * share a folder. Last, the largest database is checked for damage while small queries show how
 * long other work waits.
 */
import { checkIntegrity } from 'app/core/database'
import { LoadingState } from 'app/models/LoadingState'
import { Carrier, Device, RawData, User } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import type { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { saveCarrier, saveUser } from 'app/services/localStorage/accounts'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { saveRawData } from 'app/services/localStorage/rawData'
import { saveDevice } from 'app/services/localStorage/vehicles'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { federalDriver } from 'simulation/testing/hosLogs'
import { addPastLogs } from './pastLogs'

const rounds = 10

/** The last two phones load the same logs, because only 16 days are loaded. */
const phones = [
  { name: 'an empty database', days: 0, rawDataRows: 0 },
  { name: 'a month of logs', days: 30, rawDataRows: 0 },
  { name: 'a year of logs and 500000 raw data rows', days: 365, rawDataRows: 500_000 },
]

/** Measures the app's start without screens, with more and more data in the database. */
export async function bench(report: (line: string) => void) {
  const folders = phones.map(() => createDataFolder())
  for (const [index, { days, rawDataRows }] of phones.entries()) {
    // This is also the first start in each folder, so creating the database stays out of the timed
    // rounds.
    const { services, end } = await start(folders[index])
    if (days > 0) await addDriver(services.db, days)
    if (rawDataRows > 0) await addRawData(services.db, rawDataRows)
    await end()
  }

  const times = phones.map(() => Number.POSITIVE_INFINITY)
  for (let round = 0; round < rounds; round++) {
    for (const [index, folder] of folders.entries()) {
      const begin = performance.now()
      const { end } = await start(folder)
      // Taken before `end`, so that shutting down isn't measured.
      times[index] = Math.min(times[index], performance.now() - begin)
      await end()
    }
  }
  for (const [index, { name }] of phones.entries()) {
    // The first phone is compared with itself, which gives 1.00. Times of 100, 120 and 150 ms give
    // the ratios 1.00, 1.20 and 1.25.
    const ratio = times[index] / times[Math.max(0, index - 1)]
    report(`${name}: ${times[index].toFixed(1)} ms, ratio ${ratio.toFixed(2)}`)
  }

  const { services, end } = await start(folders[folders.length - 1])
  const line = await measureCheck(services.db)
  await end()
  report(line)
}

/** Measures how long other work has to wait while the database is checked for damage. */
async function measureCheck(db: AppDatabase) {
  const begin = performance.now()
  let isChecking = true
  // Not awaited yet, because the queries below have to compete with it. `finally` clears the flag
  // after a failure as well, so the loop ends and `await check` passes the error on.
  const check = checkIntegrity(db).finally(() => {
    isChecking = false
  })
  let longestWait = 0
  while (isChecking) {
    const asked = performance.now()
    // One query at a time, so each wait is that of a single caller and not of a queue made here.
    await db.dispatch(getAppState('currentUser'))
    longestWait = Math.max(longestWait, performance.now() - asked)
  }
  await check
  const total = performance.now() - begin
  return `check for damage: ${total.toFixed(0)} ms, others wait up to ${longestWait.toFixed(0)} ms`
}

async function start(folder: string) {
  const app = startApplication({}, folder)
  await new Promise<void>((resolve, reject) => {
    // The listener stays subscribed after the start. That does no harm to the promise, since calls
    // after the first `resolve` or `reject` have no effect.
    app.subscribe(() => {
      const { fatalError, loadingState } = app.getState().app
      if (fatalError) reject(fatalError)
      if (loadingState === LoadingState.RUNNING) resolve()
    })
  })
  return app
}

async function addDriver(db: AppDatabase, days: number) {
  // All of it is one unit of work on a new database. The user's `carrierId` and the current user
  // are both 1, which relies on the first carrier and the first user getting that id. With the
  // current user set, later starts have a driver whose logs they can load.
  await db.dispatch(async tx => {
    await tx.dispatch(saveCarrier(new Carrier({ timezone: 'America/Chicago' })))
    await tx.dispatch(saveUser(new User({ ...federalDriver, carrierId: 1 })))
    await tx.dispatch(setAppState('currentUser', 1))
    await tx.dispatch(addPastLogs(1, days, Date.now()))
  })
}

function addRawData(db: AppDatabase, rows: number) {
  return db.dispatch(async tx => {
    await tx.dispatch(saveDevice(new Device()))
    await tx.dispatch(saveRawData([rawData]))
    // The one record saved above becomes a template for the others. A table made with AS SELECT
    // has no primary key, so its id can be set to NULL, and SQLite then gives each inserted copy
    // an id of its own.
    await tx.executeSql('CREATE TEMP TABLE sample AS SELECT * FROM rawData')
    await tx.executeSql('UPDATE sample SET id = NULL')
    // Counting starts at 2 because one row is already there: a count of 500,000 yields the numbers
    // 2 to 500,000, which add 499,999 copies. Copying inside SQLite avoids building a record in
    // JavaScript for each row.
    await tx.executeSql(
      `WITH RECURSIVE copy(no) AS (SELECT 2 UNION ALL SELECT no + 1 FROM copy WHERE no < @count)
      INSERT INTO rawData SELECT sample.* FROM copy, sample`,
      [rows],
    )
  })
}

const now = Temporal.Now.instant()
/**
 * The copies repeat this record with its time and sequence number, and differ only in their id.
 */
const rawData = new RawData({
  deviceId: 1,
  type: RawDataType.Partial,
  vin: '1M8GDM9AXKP042788',
  time: now,
  rpm: 1450,
  speed: 88.5,
  odometer: 240_512.3,
  engineHours: 8124.2,
  engineRunning: true,
  gpsDateTime: now,
  gpsLat: 41.8781,
  gpsLon: -87.6298,
  seqGen: 1,
  seqNo: 1,
  firmwareVersion: '1.0.11.4,2.3',
})
