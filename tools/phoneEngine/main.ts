/*
 * Command-line runner that bundles the chosen tests once and then runs each test file separately
 * in the engine, several at a time. It checks the engine and compiler before the costly bundling.
 * The workers draw from one shared iterator and add to one shared total, which decides the exit
 * code.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { join, normalize, resolve } from 'node:path'
import { bundleTests } from './bundleTests'
import { Engine } from './Engine'
import { createStackReader } from './readStack'

/**
 * The process ID keeps runs at the same time out of each other's folders.
 */
const folder = resolve(`node_modules/.cache/phoneEngine/${process.pid}`)
mkdirSync(folder, { recursive: true })
process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
// A signal's default action would end the process without an exit event, and the folder would stay
// behind.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(1))

const engine = new Engine(folder)
if (!engine.canRun()) {
  console.log("Skipped: the phones' engine needs x86-64 Linux with libicu72, as Debian 12 has it.")
  process.exit()
}
engine.checkCompiler()

const places = process.argv.slice(3)
const option = places.indexOf('-t')
/**
 * The splice also removes the option from the places: `app -t sync` leaves `app` as the place and
 * `sync` as the pattern.
 */
const [, pattern = ''] = option < 0 ? [] : places.splice(option, 2)
const tests = (places.length > 0 ? places : ['app', 'simulation', 'tools']).flatMap(findTests)
// Start with long files. Otherwise, the last one may run alone for a long time.
tests.sort((a, b) => statSync(b).size - statSync(a).size)

const { program, sourceMap } = await bundleTests(tests, folder)
const readStack = createStackReader(sourceMap)
const total = { passed: 0, failed: 0 }
/**
 * All workers loop over this same iterator, so each test is handed out once, to whichever worker
 * is free next.
 */
const waiting = tests.values()
await Promise.all(Array.from({ length: Number(process.env.JOBS) || availableParallelism() }, work))
console.log(`${total.passed} passed, ${total.failed} failed`)
// A run in which nothing passed counts as failed, for example when the pattern matches no test.
process.exit(total.passed > 0 && total.failed === 0 ? 0 : 1)

async function work() {
  for (const test of waiting) {
    const { passed, failures, needs, log } = await engine.run(program, test, pattern)
    total.passed += passed
    total.failed += failures.length
    if (tests.length === 1) console.log(log.trim())
    if (needs.length > 0) {
      console.log(
        `LEFT OUT ${test}: ${needs.length}, for want of ${[...new Set(needs)].join(', ')}`,
      )
    }
    for (const { name, message, stack = '', diff = '' } of failures) {
      const lines = [message, diff, readStack(stack)].filter(Boolean)
      console.log(['', `FAILED ${test} > ${name}`, ...lines].join('\n'))
    }
  }
}

/** Finds tests in a file or folder. Tests of screens are left out, because they need a page. */
function findTests(path: string): string[] {
  if (statSync(path).isDirectory())
    return readdirSync(path).flatMap(name => findTests(join(path, name)))
  const isTest =
    path.endsWith('.test.ts') && !readFileSync(path, 'utf8').includes('@vitest-environment')
  return isTest ? [normalize(path)] : []
}
