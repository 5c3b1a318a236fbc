import { deepStrictEqual, ok } from 'node:assert'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import { findDemoDriver } from 'simulation/backend/seed'
import type { UploadedLog } from 'simulation/backend/tables'
import { changeRows } from 'simulation/testing/damage'
import { noteOperations } from 'simulation/testing/faults'
import { createRandom } from 'simulation/testing/random'
import { listen } from '../backend/listen'
import { openConnection } from '../backend/openConnection'
import { buildPhone } from '../phones/buildPhone'
import { PhoneProcess } from '../phones/PhoneProcess'
import { type Harm, type HarmKind, harms, record, type World } from './harms'
import { readDatabase } from './readDatabase'

interface Options {
  /** In each round, everything in `kinds` happens once. */
  rounds: number
  seed: number
  kinds?: readonly HarmKind[]
  /** Where the phone and the backend store their files. */
  folder: string
  report?: (line: string) => void
}

const maxWaitMs = 180_000

/**
 * Harms a phone or its backend again and again. The phone must always start offline and show every
 * day that can be read. Once everything works again, it must be able to record, and the backend
 * must have all old and new events.
 */
export async function damage(options: Options) {
  const { rounds, seed, kinds = Object.keys(harms) as HarmKind[], folder } = options
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const connection = await openConnection(url)
  const { program, remove } = await buildPhone()
  const phoneFolder = join(folder, 'phone')
  const phone = new PhoneProcess(program, phoneFolder, connection.url)
  const world: World = {
    phone,
    folder: phoneFolder,
    backend,
    random: createRandom(seed),
    round: seed,
    changes: 0,
    minutes: 0,
    asked: noteOperations(backend),
  }
  try {
    await phone.start()
    for (let round = 0; round < rounds; round++, world.round++) {
      for (const kind of kinds) {
        const result = await inflict(world, kind, connection.setOnline)
        options.report?.(`${round + 1}. ${result}`)
      }
    }
  } finally {
    await phone.kill()
    connection.close()
    await close()
    remove()
  }
}

async function inflict(world: World, kind: HarmKind, setOnline: (isOnline: boolean) => void) {
  const { phone, folder } = world
  await syncUntilIdle(world)
  const before = getKept(world)
  const unsent = await record(world)
  await phone.kill()
  // Move everything into the main file, as if the app had ended normally.
  await changeRows(folder)

  const harm: Harm = await harms[kind](world)
  try {
    // Without the schema, the driver has to log in again, and changes that weren't uploaded are gone.
    const { logs, changes } = (await readDatabase(folder)) ?? { logs: [], changes: [] }
    setOnline(false)
    await phone.start({ CLOCK_MINUTES: `${world.minutes}`, ...harm.environment })
    const shown = await getShown(world)
    const dueLogs = logs.filter(isDue)
    expectAll(
      new Set(shown.map(log => log.date)),
      dueLogs.map(log => log.date),
      'days that can be read are not shown',
    )
    expectAll(getTimes(shown), getTimes(dueLogs), 'events that can be read are not shown')
    const dueNotes = changes.filter(isDue).map(({ note }) => note)
    expectAll(getNotes(shown), dueNotes, 'changes that can be read are not shown')
    const confirmed = [await record(world)]
    if (!harm.isOffline) {
      setOnline(true)
      await phone.tell('synchronize')
      confirmed.push(await record(world))
    }
    await harm.repair?.()
    setOnline(true)
    const last = await recordAtLast(world)
    await syncUntilIdle(world)

    const kept = getKept(world)
    expectAll(getTimes(kept), getTimes(before), 'the back-end has lost events')
    const recorded = [...changes.map(({ note }) => note), ...confirmed, last]
    expectAll(getNotes(kept), recorded, 'confirmed changes are lost')
    expectSame((await getShown(world)).filter(isDue), kept.filter(isDue))
    return `${harm.name}: ${shown.length} days shown, the last change ${getNotes(kept).has(unsent!) ? 'kept' : 'lost'}, meanwhile ${confirmed}`
  } catch (error) {
    throw new Error(`${harm.name}: ${(error as Error).message}`, { cause: error })
  }
}

/** Retries until a change is recorded. A phone that has lost its driver logs out first. */
async function recordAtLast(world: World) {
  for (let attempt = 0; attempt < 30; attempt++) {
    await syncUntilIdle(world)
    const note = await record(world)
    if (note) return note
    await sleep(1000)
  }
  throw new Error(`nothing can be recorded: ${world.refusal}`)
}

/**
 * Waits until nothing is left to sync. After a refusal, the phone backs off for as long as the
 * upload has been failing.
 */
async function syncUntilIdle({ phone }: World) {
  const end = Date.now() + maxWaitMs
  let reason: unknown
  while (Date.now() < end) {
    const logIn = await phone.tell('logIn')
    const synchronization = await phone.tell('synchronize')
    const { fatalError, isLoggedIn, pending } = (await phone.getState())!
    reason = fatalError ?? logIn?.error ?? synchronization?.error ?? pending
    if (isLoggedIn && !synchronization?.error && pending.length === 0) return
    if (fatalError) break
    await sleep(200)
  }
  throw new Error(`the phone does not come to rest: ${reason}`)
}

/** True for days that the phone must show. It stores older ones, too. */
const isDue = ({ date }: { date: string }) =>
  date >= LogDate.offset(new Date().toISOString().slice(0, 10), 1 - MaxDaysToSync)

const getShown = async ({ phone }: World) =>
  ((await phone.tell('getLogs'))?.result ?? []) as UploadedLog[]

const getKept = ({ backend: { db } }: World) => db.getLogBook(findDemoDriver(db).id).logs

const getEvents = (logs: readonly UploadedLog[]) => logs.flatMap(log => log.eld_events ?? [])
const getTimes = (logs: readonly UploadedLog[]) =>
  new Set(getEvents(logs).map(event => event.event_time))
const getNotes = (logs: readonly UploadedLog[]) =>
  new Set(getEvents(logs).map(event => event.annotation))

function expectAll<T>(found: ReadonlySet<T>, expected: Iterable<T | undefined>, message: string) {
  const missing = [...expected].filter(item => item !== undefined && !found.has(item))
  if (missing.length > 0) throw new Error(`${message}: ${missing}`)
}

function expectSame(shown: readonly UploadedLog[], kept: readonly UploadedLog[]) {
  const values = new Set(kept.flatMap(log => flatten(log)))
  const differences = shown.flatMap(log => flatten(log)).filter(value => !values.has(value))
  ok(differences.length === 0, `the phone has other logs: ${differences.slice(0, 10).join('; ')}`)
  deepStrictEqual(shown, kept, 'the phone has other logs')
}

/** Returns each value with its path, which starts with the date of the log. */
function flatten(log: UploadedLog) {
  const list = (value: unknown, path: string): string[] =>
    value && typeof value === 'object'
      ? Object.entries(value).flatMap(([key, item]) => list(item, `${path}.${key}`))
      : [`${path}=${value}`]
  return list(log, log.date)
}
