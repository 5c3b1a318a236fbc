// Kills a process and a browser page again and again while they write to the database, and checks
// each time for lost and torn transactions: node tools/run.mjs tools/kills/kill.ts [200]
import { deepStrictEqual, ok } from 'node:assert'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { openBrowser } from './pages'
import { processWriter } from './processes'
import type { Found, StartWriter } from './writeForever'

const kills = Number(process.argv[3] ?? 200)
const longestLifeMs = 300

const folder = mkdtempSync(join(tmpdir(), 'kills-'))
// Also runs when a failed check ends the program. Exit handlers can't await, hence `rmSync`.
process.on('exit', () => rmSync(folder, { recursive: true, force: true }))

await killOften('process', processWriter(folder))
const browser = await openBrowser(folder)
await killOften('page', browser.startWriter)
await browser.close()

async function killOften(name: string, start: StartWriter) {
  let lastCommitted = 0
  // A kill is checked by the writer that starts after it, so 200 kills take 201 rounds. The first
  // round finds fresh tables.
  for (let i = 0; i <= kills; i++) {
    // The new writer may report commits before its findings are read here, so keep the number from
    // before the start.
    const expected = lastCommitted
    const writer: { found?: Found } = {}
    const kill = await start(event => {
      if ('found' in event) writer.found = event.found
      else lastCommitted = event.wrote
    })
    const { last, ...found } = await waitFor(() => writer.found)
    // `last` may be higher, as a kill can fall between a commit and its report.
    ok(last >= expected, `transaction ${expected} was committed, but ${last} is the last one`)
    // Numbers run from 1 without gaps, so after transaction 7 there are 7 rows and all three parts
    // hold 7. Fresh tables give 0, 0 and [0].
    deepStrictEqual(found, { count: last, parts: [last], integrity: 'ok' })
    await sleep(Math.random() * longestLifeMs)
    await kill()
    process.stdout.write('.')
  }
  console.log(`\n${name}: ${kills} kills, ${lastCommitted} transactions, none lost or torn`)
}

async function waitFor<T>(find: () => T | undefined) {
  for (let i = 0; i < 6000; i++) {
    const found = find()
    if (found) return found
    await sleep(10)
  }
  throw new Error('the writer does not start')
}
