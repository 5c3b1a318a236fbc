import { setTimeout as sleep } from 'node:timers/promises'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { files } from 'app/platform/files'
import { BackendServer } from 'simulation/backend/BackendServer'
import { demoDriver } from 'simulation/backend/seed'
import type { TripRow } from 'simulation/backend/tables'
import { createDataFolder } from 'simulation/testing/application'
import { defer, hang, loseResponse, refuse } from 'simulation/testing/faults'
import { createRandom, type Random } from 'simulation/testing/random'
import { vi } from 'vitest'
import { expectOnce } from '../day/compareRecords'
import { TripDriver } from './TripDriver'
import { isOver, workInOffice } from './workInOffice'

const SAVE = 'save_trip_workflow_events'
/** Requests that send receipts, inspections and messages. */
const paperwork = ['create_document', 'create_dvir', '/v1/chat/']
const emails = [demoDriver.email, 'codriver@korvanta.example']

/**
 * Two drivers, the office and the network do whatever they can to trips. Then the network works
 * again and the office is quiet. Both drivers must be able to finish all their trips, and one more.
 */
export async function playTrips(seed: number, steps: number, note: (text: string) => void) {
  const random = createRandom(104_729 * seed)
  const folder = createDataFolder()
  // Otherwise, all phones would look for photos in the folder of the phone that started last.
  vi.spyOn(files, 'library', 'get').mockReturnValue(`${folder}/photos`)
  const server = new BackendServer(`${folder}/backend`)
  await server.initialize()
  const { office } = server
  await office.setDispatcher({ is_quiet: true })
  beStrict(server, random)
  const [driver_email, codriver_email] = emails
  await office.dispatchTrip({ driver_email, codriver_email })
  if (random.number(0, 2) === 0) await office.dispatchTrip({ driver_email, is_default: true })
  const drivers = emails.map(email => new TripDriver(email, server, note))
  for (const driver of drivers) await driver.start()

  const stopFault = await disturb({ server, drivers, random, note }, steps)
  stopFault?.()
  for (const driver of drivers) driver.network.isOff = false
  note('all is well again')
  // A sync that is already running may still fail.
  for (const driver of drivers) await driver.sync().catch(() => {})
  for (const driver of drivers) await finishTrips(driver)
  for (const driver of drivers) {
    await office.dispatchTrip({ driver_email: driver.email })
    await finishTrips(driver)
  }
  for (const driver of drivers) await sendRest(driver)
  checkTrips(server)
  checkForms(server, drivers)
  await checkPhotos(server, drivers)
  checkPaperwork(server, drivers)
}

interface World {
  server: BackendServer
  drivers: readonly TripDriver[]
  random: Random
  note: (text: string) => void
}

/** Returns a function that repairs the backend, or null if it works. */
async function disturb({ server, drivers, random, note }: World, steps: number) {
  let stopFault: (() => void) | null = null
  for (let step = 0; step < steps; step++) {
    const driver = random.pick(drivers)
    const { email } = driver
    const dice = random.number(0, 99)
    let work: Promise<unknown> | undefined
    if (dice < 55) {
      work = driver.doSomething(random)
    } else if (dice < 70) {
      work = driver.sync().catch(error => note(`${email} cannot sync: ${describeError(error)}`))
    } else if (dice < 81) {
      note(`the office ${await workInOffice(server, emails, random)}`)
    } else if (dice < 89) {
      driver.network.isOff = random.number(0, 2) === 0
      note(`${email} has ${driver.network.isOff ? 'no' : 'a'} network`)
    } else if (dice < 98) {
      if (stopFault) note('the back-end is well again')
      stopFault?.()
      stopFault = stopFault ? null : harm(server, random, note)
    } else {
      const isSudden = random.number(0, 1) === 0
      note(`${email} ${isSudden ? 'loses power' : 'starts anew'}`)
      await driver.restart({ isSudden })
    }
    // Don't wait long for slow responses.
    await Promise.race([work, sleep(500)])
    for (const { email, isStuck } of drivers) assert(!isStuck, `${email} can press nothing`)
  }
  return stopFault
}

/** Some backends refuse events of a trip that is over, or that only other drivers may see. */
function beStrict(server: BackendServer, random: Random) {
  const { trips } = server.db
  const code = random.pick(['InsufficientPermissions', 'StaleOperation', 'ValidationError'])
  if (random.number(0, 1)) {
    refuse(server, SAVE, code, ({ input }) => isOver(trips.get(input.workflow_id)!))
  }
  if (random.number(0, 1)) {
    const isOthers = (id: string) => isOf(server, trips.get(id), emails) === false
    refuse(server, SAVE, code, ({ input }) => isOthers(input.workflow_id))
    refuse(server, 'node_id', 'InsufficientPermissions', ({ node_id }) => isOthers(node_id))
  }
}

const isOf = ({ db }: BackendServer, trip: TripRow | undefined, emails: readonly string[]) =>
  trip?.driver_ids.some(id => emails.includes(db.drivers.get(id)!.email))

function harm(server: BackendServer, random: Random, note: (text: string) => void) {
  const tripRequests = [SAVE, SAVE, '/v1/files', 'since_event_hash', 'pending_trip_workflows']
  const field = random.pick([...tripRequests, ...paperwork])
  const code = random.pick(['InternalError', 'ValidationError', 'StaleOperation', 'NodeNotFound'])
  // The phone waits longer than a game before it sends refused paperwork again.
  const kind = random.pick(['lose', 'hang', paperwork.includes(field) ? 'defer' : 'refuse'])
  note(`the back-end begins to ${kind} ${field}, ${code}`)
  if (kind === 'lose') return loseResponse(server, field)
  if (kind === 'refuse') return refuse(server, field, code)
  if (kind === 'defer') return defer(server, field, random.number(0, 12))
  return hang(server, field).stopFault
}

/** Presses one button after another until there is no trip left. */
async function finishTrips(driver: TripDriver) {
  for (let count = 0; count < 200; count++) {
    await driver.sync()
    if (await driver.goOn()) continue
    assert(!driver.isStuck && driver.isFree, `${driver.email} can press nothing`)
    return
  }
  throw new Error(`${driver.email} gets to no end`)
}

/** Paperwork, photos and events without a trip are sent in the background, so they take longer. */
async function sendRest(driver: TripDriver) {
  for (let count = 0; count < 400 && driver.hasUnsentWork; count++) {
    await driver.sync()
    await sleep(50)
  }
}

function checkTrips(server: BackendServer) {
  const open = server.db.trips.filter(
    trip => !trip.is_default && !isOver(trip) && isOf(server, trip, emails) === true,
  )
  assert(open.length === 0, `trips are left: ${open.map(trip => `${trip.id} ${trip.status}`)}`)
}

/** Checks that each form has reached the backend or was returned to its driver. */
function checkForms({ db }: BackendServer, drivers: readonly TripDriver[]) {
  const arrived = JSON.stringify(db.trips.all().map(trip => trip.events))
  for (const { state, written } of drivers) {
    const returned = JSON.stringify(state.messages.unsentMessages)
    const lost = written.forms.filter(text => !arrived.includes(text) && !returned.includes(text))
    assert(lost.length === 0, `forms are lost: ${lost}`)
  }
}

/** Checks that photos have arrived, too. Drivers are told if a form's photo is lost. */
async function checkPhotos({ db }: BackendServer, drivers: readonly TripDriver[]) {
  const forms = JSON.stringify([db.trips.all().map(trip => trip.events), db.documents.all()])
  const photos = db.files.filter(({ id }) => forms.includes(id))
  const contents = await Promise.all(photos.map(({ id }) => db.readFile(id)))
  const arrived = new Set(contents.map(content => new TextDecoder().decode(content)))
  for (const { email, state, written } of drivers) {
    const missing = [...written.forms, ...written.receipts].filter(text => !arrived.has(text))
    const notes = state.messages.unsentMessages.filter(({ image }) => image !== null)
    assert(missing.length <= notes.length, `${email} hears nothing of photos: ${missing}`)
  }
}

/** Checks that each receipt, inspection and message has arrived once. */
function checkPaperwork({ chat, db }: BackendServer, drivers: readonly TripDriver[]) {
  const messages = db.channels.all().flatMap(({ id }) => chat.getMessages(id))
  const rows = [...messages, ...db.documents.all(), ...db.dvirs.all()]
  const texts = rows.map(row => JSON.stringify(row))
  for (const { written } of drivers)
    expectOnce(texts, [...written.receipts, ...written.inspections, ...written.messages])
}
