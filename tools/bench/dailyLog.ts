/*
 * Measures the daily logs with a full database: first the memory and time that loading them takes,
 * then the time of a change of duty status. Each change goes through the app's own action, and the
 * row it stored is then read back and inserted into a second database with prepared statements.
 * The ratio of the two medians shows what the app adds to the bare insert.
 */
import { type DailyLogUpdater, loadDailyLog, setLogs, updateDailyLogs } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLogEvents, ELDEvents } from 'app/models/ModelRegistry'
import { sqlite } from 'app/platform/sqlite'
import type { SqliteValue } from 'app/platform/sqlite/types'
import { saveDailyLog } from 'app/services/localStorage/dailyLogs'
import { openLogBook } from 'simulation/testing/logBook'
import { measureHeap, median, time } from './measure'

export const logCount = 16
export const eventsPerLog = 100
const changes = 200
const signature = 'iVBORw0KGgoAAAAN'.repeat(1000)
/**
 * The same list builds the SELECT and the INSERT, so the values of a row that was read fit the
 * placeholders in order. Inside a template the array turns into names separated by commas.
 */
const columns = [
  'id',
  'userId',
  'date',
  'sequenceNo',
  'createdAt',
  'changeRequestId',
  'type',
  'payload',
  'appBuildNumber',
]

/** Compares a change of duty status with full logs to inserting the same row with plain SQLite. */
export async function bench(report: (line: string) => void) {
  const { db, dispatch, getLogs } = await openLogBook()
  await dispatch(updateDailyLogs(fillLogs('2024-03-01')))
  // The logs are written out and then removed from the state, so that `loadDailyLog` has to read
  // them from the database and the heap can be measured without them.
  await db.dispatch(async tx => {
    for (const log of getLogs()) await tx.dispatch(saveDailyLog(log))
  })
  dispatch(setLogs([]))
  const empty = measureHeap()
  const loading = await time(() => dispatch(loadDailyLog()))
  const memory = measureHeap() - empty
  report(
    `${logCount} logs, each of ${eventsPerLog} events and a signature of ${signature.length} characters: ${memory.toFixed(1)} MB, loaded in ${loading.toFixed(0)} ms`,
  )

  // The changes are one second apart, so 200 of them fit between this moment and the end of the
  // last log.
  const start = getLogs().at(-1)!.endTime.subtract({ seconds: changes })
  const insertByHand = await openByHand()
  const [changeTimes, handTimes]: number[][] = [[], []]
  for (let i = 0; i < changes; i++) {
    // The status runs through 1, 2, 3, 4 and begins again, so it differs from the one before each
    // time.
    const change = setCurrentDutyStatus(
      1 + (i % 4),
      true,
      'Note',
      'Depot',
      start.add({ seconds: i }),
    )
    changeTimes.push(await time(() => dispatch(change)))
    const last = `SELECT ${columns} FROM dailyLogEvent ORDER BY id DESC LIMIT 1`
    // The row keeps its id, which is why the copy must go to another database.
    const row = (await db.dispatch(tx => tx.executeSql<Record<string, SqliteValue>>(last))).one()
    handTimes.push(await time(() => insertByHand(Object.values(row))))
  }
  const [changeMs, handMs] = [median(changeTimes), median(handTimes)]
  report(
    `change of duty status: ${changeMs.toFixed(2)} ms, its row by hand ${handMs.toFixed(2)} ms, ratio ${(changeMs / handMs).toFixed(2)}`,
  )
  await db.close()
}

export const fillLogs = (firstDate: string) => (updater: DailyLogUpdater) => {
  const { AddVehicle } = DailyLogEvents
  for (let day = 0; day < logCount; day++) {
    const date = LogDate.offset(firstDate, day)
    const { startTime } = updater.getOrCreateDailyLogForDate(date)
    const instanceId = updater.getNextVehicleInstanceId(date)
    const payload = new AddVehicle.Payload({ instanceId, vehicleVin: '1M8GDM9AXKP042788' })
    updater.addDailyLogEvent(new AddVehicle({ date, payload }))
    const values = { eventRecordOrigin: 1, vehicleInstanceId: instanceId }
    // The events are ten minutes apart. The last one comes after 990 minutes, or 16.5 hours, and
    // so precedes the certification at 20 hours.
    for (let i = 0; i < eventsPerLog; i++) {
      // Indexes 0, 5, 10 and so on become duty status changes, which makes 20 of the 100 events;
      // the other 80 are intermediate logs.
      const Type = i % 5 ? ELDEvents.IntermediateLog : ELDEvents.DutyStatusChange
      updater.addEldEvent(
        date,
        new Type({
          ...values,
          eventCode: 1 + (i % 2),
          eventDateTime: startTime.add({ minutes: 10 * i }),
          tripVehicleMiles: i,
          totalVehicleMiles: 240_000 + 100 * day + i,
          tripEngineHours: i / 50,
          totalEngineHours: 8000 + 2 * day + i / 50,
          latitude: 30.27 + i / 100,
          longitude: -97.74,
          locationDescription: `${i}mi N TX Austin`,
          dxSinceLastFix: 0,
        }),
      )
    }
    updater.addEldEvent(
      date,
      new ELDEvents.DriverCertification({
        ...values,
        eventCode: 1,
        eventDateTime: startTime.add({ hours: 20 }),
        signatureData: signature,
      }),
    )
  }
}

/** Opens the same table in a separate database. */
async function openByHand() {
  const { db } = await openLogBook()
  // The log book is opened just to create the tables. It is closed before the plain connection
  // asks for exclusive locking on the same file.
  await db.close()
  const connection = await sqlite.open(db.path)
  const prepare = (sql: string) => connection.prepare(sql)
  for (const pragma of ['locking_mode=EXCLUSIVE', 'journal_mode=WAL', 'synchronous=2']) {
    const statement = await prepare(`PRAGMA ${pragma}`)
    await statement.all([])
    await statement.finalize()
  }
  const begin = await prepare('BEGIN')
  const commit = await prepare('COMMIT')
  const insert = await prepare(
    `INSERT INTO dailyLogEvent (${columns}) VALUES (${columns.map(() => '?')})`,
  )
  // The statements are prepared once and reused, so the measured time holds no parsing, but it
  // does include the commit.
  return async (row: SqliteValue[]) => {
    await begin.all([])
    await insert.run(row)
    await commit.all([])
  }
}
