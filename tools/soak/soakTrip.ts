/*
 * Drives two phone processes through a seeded mix of work, syncs, network changes, new plans and
 * power cuts, then compares what is left. The phones are given the connection's URL, while office
 * calls go straight to the back-end. Hashes that the phones return for their work gather in
 * `confirmed`, and must be among the back-end's events once everything has come to rest.
 */
import { deepStrictEqual } from 'node:assert'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { Model } from 'app/models/RecordBase'
import type { Notice } from 'simulation/backend/Call'
import { demoDriver } from 'simulation/backend/seed'
import { createRandom } from 'simulation/testing/random'
import { withTaskAfter } from 'simulation/testing/tripPlans'
import { listen } from '../backend/listen'
import { buildPhone } from '../phones/buildPhone'
import { openConnection } from '../phones/connection'
import { PhoneProcess } from '../phones/PhoneProcess'
import type { TripDescription } from '../phones/workOnTrip'
import { comeToRest, type SoakOptions } from './soak'

const senseless = Model.serialize(withTaskAfter('task-7', 'task-7'))
const emails = [demoDriver.email, 'codriver@korvanta.example']

/**
 * Lets two drivers work on one trip over a bad connection, while their phones lose their power and
 * the office plans anew. At the end both phones and the back-end must have the same events, with all
 * that a phone had confirmed.
 */
export async function soakTrip({ steps, seed, folder }: SoakOptions) {
  const random = createRandom(seed)
  const { backend, url, close } = await listen({ folder: join(folder, 'tripBackend') })
  // The connection has its own generator, so its draws don't shift the sequence that chooses the
  // steps below.
  const connection = await openConnection(url, createRandom(seed + 1))
  const { program, remove } = await buildPhone()
  const phones = emails.map((email, index) => {
    const phone = new PhoneProcess(program, join(folder, `tripPhone${index}`), connection.url)
    return { phone, start: () => phone.start({ DRIVER_EMAIL: email }) }
  })
  // Each notice goes to both phones, whichever driver it concerns.
  backend.addListener('notice', ({ data }: Notice) => {
    for (const { phone } of phones) phone.push(data)
  })
  const confirmed: string[] = []
  // An answer that is missing or has no result adds nothing, so the final check doesn't demand
  // that work.
  const work = async (phone: PhoneProcess, value: number) => {
    const answer = await phone.tell('workOnTrip', value)
    if (answer?.result) confirmed.push(answer.result as string)
  }
  try {
    const [driver_email, codriver_email] = emails
    const { id } = await backend.office.dispatchTrip({ driver_email, codriver_email })
    await Promise.all(phones.map(({ start }) => start()))
    for (const { phone } of phones) await comeToRest({ connection }, phone)

    for (let step = 0; step < steps; step++) {
      const { phone, start } = random.pick(phones)
      const dice = random.number(0, 99)
      // Work and syncs aren't awaited, so a later step can cut the network or kill the phone in
      // the middle of them. A roll of 59 still means work, 60 a sync, 95 the senseless plan, and
      // 96 to 99 a restart.
      if (dice < 60) void work(phone, random.number(0, 999))
      else if (dice < 75) void phone.tell('synchronize')
      else if (dice < 90) connection.setQuality(random.pick(['good', 'bad', 'bad', 'cut'] as const))
      else if (dice < 95) await backend.office.changeTrip({ id })
      else if (dice < 96) await backend.office.changeTrip({ id, payload: senseless })
      else {
        // The new process uses the same folder, so the old one has to be gone first.
        await phone.kill()
        await start()
      }
      await sleep(random.number(0, 300))
    }

    // What one of them sends last, the other has to fetch.
    for (const { phone } of [...phones, ...phones]) await comeToRest({ connection }, phone)
    const { active_config, events, head_event_hash: head } = backend.db.trips.get(id)!
    const hashes = events.map(event => event.hash)
    const trips = await Promise.all(
      phones.map(
        async ({ phone }) => (await phone.tell('describeTrip'))?.result as TripDescription,
      ),
    )
    for (const trip of trips) {
      deepStrictEqual(trip.events, hashes.toSorted(), 'a phone has other events')
      // Both heads must equal the back-end's last hash. An event that is still unsent would make
      // them differ.
      deepStrictEqual(trip.heads, [head, head], 'a phone has not sent everything')
      deepStrictEqual(trip.version, active_config!.version, 'a phone has another plan')
      deepStrictEqual(trip.steps, trips[0].steps, 'the phones take the trip to stand elsewhere')
    }
    // Comparing with an empty list makes a failure show the missing hashes themselves.
    deepStrictEqual(
      confirmed.filter(hash => !hashes.includes(hash)),
      [],
      'events that a phone had confirmed are gone',
    )
    const count = (type: string) => events.filter(event => event.type === type).length
    return {
      events: events.length,
      confirmed: confirmed.length,
      merges: count('MERGE_EVENTS'),
      plans: { accepted: count('CONFIG_ACCEPTED'), rejected: count('CONFIG_REJECTED') },
    }
  } finally {
    // The phones go first, since they still use the connection, the back-end and the built
    // program.
    await Promise.all(phones.map(({ phone }) => phone.kill()))
    connection.close()
    await close()
    remove()
  }
}
