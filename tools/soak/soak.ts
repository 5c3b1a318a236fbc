import { deepStrictEqual } from 'node:assert'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { compareTexts } from 'app/core/compareTexts'
import { formatInstant } from 'app/core/time/instant'
import { MaxDocumentsToSync } from 'app/models/forms/documentConstants'
import { DailyLog } from 'app/models/ModelRegistry'
import type { BackendServer } from 'simulation/backend/BackendServer'
import type { Notice } from 'simulation/backend/Call'
import { demoDriver, findDemoDriver } from 'simulation/backend/seed'
import { createRandom, type Random } from 'simulation/testing/random'
import { listen } from '../backend/listen'
import { buildPhone } from '../phones/buildPhone'
import { openConnection } from '../phones/connection'
import { describeEvent } from '../phones/describeEvent'
import { PhoneProcess } from '../phones/PhoneProcess'
import type { Command } from '../phones/phone'
import { checkLogBook } from './checkLogBook'
import { checkMessages } from './messages'

export interface SoakOptions {
  /** What happens to the driver, the phones and the connection, a few things a second. */
  steps: number
  seed: number
  /** Where everything is kept that the phones and the back-end write. */
  folder: string
}

interface Options extends SoakOptions {
  /** Two take the driver from each other. One alone must not lose anything. */
  phoneCount: number
}

interface World {
  phones: PhoneProcess[]
  backend: BackendServer
  connection: Awaited<ReturnType<typeof openConnection>>
  random: Random
  /** The notes of all changes that a phone has confirmed to its driver. */
  confirmed: string[]
  /** Those of the receipts and inspections. */
  papers: string[]
  /** The texts of those that the driver has written to others. */
  messages: string[]
}

/**
 * Lets a driver work over a bad connection, while phones lose their power and the carrier's office
 * writes and asks for changes. At the end the phone with the driver and the back-end must have the
 * same logs and messages, and the back-end each paper once.
 */
export async function soak({ steps, seed, phoneCount, folder }: Options) {
  const random = createRandom(seed)
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  // With numbers of its own, so that the driver does the same however the requests turn out.
  const connection = await openConnection(url, createRandom(seed + 1))
  const { program, remove } = await buildPhone()
  const phones = Array.from(
    { length: phoneCount },
    (_, index) => new PhoneProcess(program, join(folder, `phone${index}`), connection.url),
  )
  backend.addListener('notice', ({ data }: Notice) => {
    for (const phone of phones) phone.push(data)
  })
  await backend.office.setDispatcher({ is_quiet: true })
  const world: World = {
    phones,
    backend,
    connection,
    random,
    confirmed: [],
    papers: [],
    messages: [],
  }
  try {
    await Promise.all(phones.map(phone => phone.start()))
    const happened = await disturb(world, steps)
    const last = random.pick(phones)
    // Papers wait on the phone that has them until the driver comes back to it.
    for (const phone of phones) if (phone !== last) await comeToRest(world, phone)
    await comeToRest(world, last)
    await compareLogs(world, last)
    await checkMessages(backend, world.messages, last)
    // What was stored must say the same as what was in memory.
    await last.kill()
    await last.start()
    await comeToRest(world, last)
    const events = await compareLogs(world, last)
    // What another phone has overtaken went up under other numbers.
    const withoutNumber = (event: string) => event.slice(event.indexOf(' '))
    const known = new Set(events.map(describeEvent).map(withoutNumber))
    const recorded = new Set(phones.flatMap(phone => [...phone.recorded]).map(withoutNumber))
    const dropped = [...recorded].filter(event => !known.has(event))
    const missing = findMissingChanges(world)
    await checkPapers(world, last)
    await checkMessages(backend, world.messages, last)
    if (phoneCount === 1) {
      deepStrictEqual(dropped, [], 'events of the only phone are gone')
      deepStrictEqual(missing, [], 'changes that the only phone had confirmed are gone')
    }
    return {
      happened,
      requests: connection.counts,
      events: events.length,
      confirmed: world.confirmed.length,
      papers: world.papers.length,
      messages: world.messages.length,
      dropped,
    }
  } finally {
    await Promise.all(phones.map(phone => phone.kill()))
    connection.close()
    await close()
    remove()
  }
}

const driverCommands: Command['name'][] = [
  'changeStatus',
  'changeStatus',
  'changeStatus',
  'editTrailer',
  'editProfile',
  'answerRequest',
  'fileReceipt',
  'inspect',
  'signInspection',
  'writeMessage',
  'writeMessage',
  'writeMessage',
  'synchronize',
  'synchronize',
  'logIn',
]
const rareCommands: Command['name'][] = ['logOut', 'disconnect', 'connect', 'connect', 'connect']

async function disturb(world: World, steps: number) {
  const { phones, backend, connection, random } = world
  const happened: Record<string, number> = {}
  await phones[0].tell('logIn')
  for (let step = 0; step < steps; step++) {
    const phone = random.pick(phones)
    // Another each time, so that each change of status has a note of its own.
    const value = 1000 * step + random.number(0, 999)
    const dice = random.number(0, 99)
    let name: string
    if (dice < 70) {
      name = random.pick(driverCommands)
      if (name === 'changeStatus') void changeStatus(world, phone, value)
      else if (name === 'fileReceipt' || name === 'inspect')
        void write(world.papers, phone, name, value)
      else if (name === 'writeMessage') void write(world.messages, phone, name, value)
      else void phone.tell(name as Command['name'], value)
    } else if (dice < 78) {
      name = random.pick(rareCommands)
      void phone.tell(name as Command['name'], value)
    } else if (dice < 83) {
      name = 'the office writes'
      await backend.office.writeMessage({ driver_email: demoDriver.email, text: `Load ${value}` })
    } else if (dice < 88) {
      name = 'requestChange'
      await requestChange(backend, value)
    } else if (dice < 97) {
      const quality = random.pick(['good', 'bad', 'bad', 'cut'] as const)
      name = `connection is ${quality}`
      connection.setQuality(quality)
    } else {
      name = 'power loss'
      await phone.kill()
      await phone.start()
    }
    happened[name] = (happened[name] ?? 0) + 1
    await sleep(random.number(0, 300))
  }
  return happened
}

async function changeStatus({ confirmed }: World, phone: PhoneProcess, value: number) {
  const answer = await phone.tell('changeStatus', value)
  if (answer?.result) confirmed.push(answer.result as string)
  // The driver is logged out, or another phone has taken the driver.
  else await phone.tell('logIn')
}

/** Notes what the phone has confirmed. */
async function write(
  confirmed: string[],
  phone: PhoneProcess,
  name: 'fileReceipt' | 'inspect' | 'writeMessage',
  value: number,
) {
  const answer = await phone.tell(name, value)
  if (answer?.result) confirmed.push(answer.result as string)
}

/** The back-end must have each paper once, whichever phone it was filled in on. */
async function checkPapers({ backend: { db }, papers }: World, phone: PhoneProcess) {
  const readNote = (row: object) => /(Receipt|Inspection) \d+/.exec(JSON.stringify(row))![0]
  const receipts = db.documents.all().toSorted((a, b) => compareTexts(b.created_at, a.created_at))
  const arrived = [...receipts, ...db.dvirs.all()].map(readNote)
  deepStrictEqual(arrived.length, new Set(arrived).size, 'papers arrived twice')
  deepStrictEqual(
    papers.filter(note => !arrived.includes(note)),
    [],
    'papers are gone',
  )
  for (const receipt of receipts) {
    const { id } = receipt.responses.map(response => (response as Answer).value).find(isFile)!
    deepStrictEqual(new TextDecoder().decode(await db.readFile(id)), readNote(receipt))
  }
  const answer = await phone.tell('getReceipts')
  const newest = receipts.slice(0, MaxDocumentsToSync).map(readNote)
  deepStrictEqual(answer?.result, newest, 'the phone has other receipts')

  const inspections = (await phone.tell('getInspections'))?.result as string[]
  const known = db.dvirs.all().map(({ id, version, status }) => `${id} ${version} ${status}`)
  deepStrictEqual(
    inspections.filter(inspection => !known.includes(inspection)),
    [],
    'the phone has inspections of another state',
  )
}

interface Answer {
  value: { id: string } | string | null
}

const isFile = (value: Answer['value']) => typeof value === 'object' && value !== null

/** A change may only be missing where another phone has taken the driver. */
function findMissingChanges({ backend, confirmed }: World) {
  const events = getLogBook(backend.db).logs.flatMap(log => log.eld_events ?? [])
  const notes = events.map(event => event.annotation)
  const doubled = notes.filter(
    (note, index) => note?.startsWith('Note ') && notes.indexOf(note) < index,
  )
  deepStrictEqual(doubled, [], 'changes are recorded twice')
  return confirmed.filter(note => !notes.includes(note))
}

/** Like a manager who corrects the newest log: its papers, or a forgotten change of status. */
async function requestChange({ db, office }: BackendServer, value: number) {
  const driver_email = demoDriver.email
  const { date, startTime } = DailyLog.fromBackend(getLogBook(db).logs.at(-1)!)
  const request = { driver_email, date, comment: `Correction ${value}` }
  if (value % 2) {
    const payload = { field: 'shipping_info', value: `BOL ${value}` }
    await office.requestChange({ ...request, type: 'EDIT_HEADER_FIELD', payload })
  } else {
    const event_time = formatInstant(startTime.add({ minutes: value % 300 }))
    const eld_event = {
      event_type: 1,
      event_code: 1 + (value % 4),
      event_time,
      annotation: 'Office',
    }
    await office.requestChange({ ...request, type: 'EDIT_ELD_EVENT', payload: { eld_event } })
  }
}

/** Waits, with a good connection, until the phone has the driver and nothing left to send. */
export async function comeToRest({ connection }: Pick<World, 'connection'>, phone: PhoneProcess) {
  connection.setQuality('good')
  await phone.tell('disconnect')
  await phone.tell('connect')
  let reason: unknown
  for (let round = 0; round < 30; round++) {
    const logIn = await phone.tell('logIn')
    const answer = await phone.tell('synchronize')
    const { isLoggedIn, pending } = (await phone.getState())!
    if (answer && !answer.error && isLoggedIn && pending.length === 0) return
    reason = logIn?.error ?? answer?.error ?? pending
    await sleep(200)
  }
  throw new Error(`the phone does not come to rest: ${reason}`)
}

async function compareLogs({ backend: { db } }: World, phone: PhoneProcess) {
  return checkLogBook(db, findDemoDriver(db).id, (await phone.tell('getLogs'))?.result)
}

const getLogBook = (db: BackendServer['db']) => db.getLogBook(findDemoDriver(db).id)
