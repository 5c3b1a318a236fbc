// Damages a phone's database, disk and clock, and the responses of its backend, in many ways:
// node tools/run.mjs tools/damage/main.ts [rounds] [seed] [kind of harm]
import 'simulation/testing/temporal'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { damage } from './damage'
import type { HarmKind } from './harms'

const [rounds = 10, seed = 1 + (Date.now() % 1_000_000)] = process.argv.slice(3, 5).map(Number)
const kind = process.argv[5] as HarmKind | undefined
const folder = mkdtempSync(join(tmpdir(), 'damage-'))
console.log(`${rounds} rounds, seed ${seed}, files in ${folder}`)
await damage({ rounds, seed, kinds: kind && [kind], folder, report: console.log })
rmSync(folder, { recursive: true })
