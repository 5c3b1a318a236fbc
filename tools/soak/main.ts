// Lets phones work on a bad connection and looks for lost and doubled records, first in the log book
// of one driver, then on a trip of two:
// node tools/run.mjs tools/soak/main.ts [steps] [seed] [phones]
import 'app/polyfills'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { soak } from './soak'
import { soakTrip } from './soakTrip'

const [steps = 1000, seed = 1 + (Date.now() % 1_000_000), phoneCount = 2] = process.argv
  .slice(3)
  .map(Number)
const folder = mkdtempSync(join(tmpdir(), 'soak-'))

console.log(`${steps} steps with ${phoneCount} phones, seed ${seed}, files in ${folder}`)
const { happened, requests, events, confirmed, papers, messages, dropped } = await soak({
  steps,
  seed,
  phoneCount,
  folder,
})
console.log({ happened, requests })
console.log(
  `The phone and the back-end have the same logs, made of ${events} events, ${confirmed} of them confirmed changes of status. ${papers} receipts and inspections and ${messages} messages arrived once. ${dropped.length} events were left out, as another phone had made them pointless.`,
)

const trip = await soakTrip({ steps, seed, folder })
console.log(trip)
console.log(
  `Both drivers of a trip and the office have the same ${trip.events} events, ${trip.confirmed} of them confirmed on a phone.`,
)
rmSync(folder, { recursive: true })
