/*
 * Measures how long a phone in a process of its own takes to exchange logs and raw data with a
 * backend that is served from here. Each round gives the backend the same log book again, starts a
 * phone with its own folder and sends it the commands in order. The best values of all rounds are
 * reported. The two exported functions write full logs in a log book and turn them into the form
 * that the backend stores.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { loadDailyLog, updateDailyLogs } from 'app/actions/dailyLog'
import { LogDate } from 'app/models/log/LogDate'
import { findDemoDriver } from 'simulation/backend/seed'
import type { UploadedLog } from 'simulation/backend/tables'
import { openLogBook } from 'simulation/testing/logBook'
import { listen } from '../backend/listen'
import { buildPhone } from '../phones/buildPhone'
import { PhoneProcess } from '../phones/PhoneProcess'
import { fillLogs, logCount } from './dailyLog'
import { addPastLogs } from './pastLogs'

const rounds = 5

/** Phones have no just-in-time compiler. */
const likeOnPhones = ['--no-opt', '--no-sparkplug', '--no-maglev']

/** Measures the first sync on a new phone, and uploading all logs and a day's raw data. */
export async function bench(report: (line: string) => void) {
  const folder = mkdtempSync(join(tmpdir(), 'sync-bench-'))
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const driver = findDemoDriver(backend.db)
  const book = { id: driver.id, hos_snapshot: null, ...(await makeLogs()) }
  const { program, remove } = await buildPhone()

  // Counts characters, which equal bytes as long as the text is ASCII.
  const size = (JSON.stringify(book.logs).length / 2 ** 20).toFixed(1)
  const logs = `${logCount} full logs, ${size} MB`
  const commands = [
    ['timeLogIn', `first synchronisation of ${logs}`],
    ['timeUpload', `upload of ${logs}`],
    ['timeRawDataUpload', "upload of a day's raw data"],
  ] as const
  // One list per command, found by the command's index.
  const results = commands.map((): Measured[] => [])
  for (let round = 0; round < rounds; round++) {
    // Whatever the previous phone uploaded or left on the driver, each round starts with the same
    // logs and no `install_id`.
    backend.db.logBooks.save(book)
    backend.db.drivers.save({ ...driver, install_id: null })
    const phone = new PhoneProcess(program, join(folder, `${round}`), url, likeOnPhones)
    await phone.start()
    for (const [index, [name]] of commands.entries()) {
      const answer = await phone.tell(name)
      // A failed command ends the whole bench, so its time can't slip into the results.
      if (answer?.error) throw new Error(answer.error)
      results[index].push(answer!.result as Measured)
    }
    await phone.kill()
  }
  const { db } = backend
  const uploads = db.loggers.all().map(({ id }) => db.readAppended(`rawData-${id}`))
  // Makes sure that the last command had something to upload: with 5 rounds, fewer than 5 entries
  // over all loggers stop the bench before it reports.
  if ((await Promise.all(uploads)).flat().length < rounds) throw new Error('no raw data was sent')
  for (const [index, [, label]] of commands.entries()) {
    // The two minimums are taken separately, so they may come from different rounds.
    const [ms, block] = (['ms', 'longestBlockMs'] as const).map(key =>
      Math.min(...results[index].map(result => result[key])).toFixed(0),
    )
    report(`${label}: ${ms} ms, longest block ${block} ms`)
  }
  remove()
  await close()
  rmSync(folder, { recursive: true })
}

/**
 * A phone's answer is cast to this without a check, so the commands in the phone's program have to
 * return these fields.
 */
interface Measured {
  ms: number
  longestBlockMs: number
}

/** Returns full logs as a backend stores them. */
export async function makeLogs() {
  const { db, ...book } = await writeFullLogs()
  // The logs are already in the backend's form here, so they outlive the database.
  await db.close()
  return book
}

/** Returns full logs and the database with them. Logs of `pastDays` earlier days precede them. */
export async function writeFullLogs(pastDays = 0) {
  const { db, dispatch, getLogs, getState } = await openLogBook()
  const { carrier, user } = getState()
  // Counts today as one of the days: with a `logCount` of 8 the first date would be 7 days ago.
  const firstDate = LogDate.offset(LogDate.today(carrier!), 1 - logCount)
  if (pastDays > 0) {
    // The last millisecond before the first full log, so the earlier logs end where the full ones
    // begin.
    const end = LogDate.start(firstDate, carrier!).epochMilliseconds - 1
    await db.dispatch(addPastLogs(user!.id!, pastDays, end))
    // The earlier logs went straight into the database, so the state has to load them before the
    // update builds on it.
    await dispatch(loadDailyLog())
  }
  await dispatch(updateDailyLogs(fillLogs(firstDate)))
  // Leaves out the earlier logs, which remain in the returned database.
  const logs = getLogs().slice(-logCount)
  return {
    db,
    logs: logs.map(log => log.toBackend() as unknown as UploadedLog),
    sequence_no: getState().dailyLogs.maxSequenceNo,
  }
}
