/*
 * Runs test files of a bundle in a native program and turns what it prints into results. The
 * constructor unpacks the program into the given folder, and each run starts a new process. The
 * program prints a marker and then its results as JSON; what comes before the marker is the log.
 * Callers have to use canRun and checkCompiler themselves, since run checks neither.
 */
import { spawn, spawnSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join, resolve } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'
import type { Results } from './runtime/readResults'

/** The versions of compilers whose code this engine can run. */
const compilers = ['250829098.0.10', '250829098.0.17']
const longestTestMs = 20 * 60_000

export class Engine {
  private readonly program: string

  constructor(private readonly folder: string) {
    this.program = join(folder, 'engine')
    const packed = readFileSync('tools/phoneEngine/host/engine.br')
    writeFileSync(this.program, brotliDecompressSync(packed), { mode: 0o755 })
  }

  /** Returns false on other systems, and if the library for dates is missing. */
  canRun() {
    const { error, status } = spawnSync(this.program)
    // A shell or loader reports 127 for something it can't find. Any other status shows that the
    // program started, even if it complains about missing arguments.
    return !error && status !== 127
  }

  checkCompiler() {
    const { version } = createRequire(resolve('package.json'))('hermes-compiler/package.json')
    if (compilers.includes(version)) return
    const known = compilers.join(' and ')
    throw new Error(`Phones have engine ${version} now, this one is for ${known}: see the README.`)
  }

  /** Runs a test file of the bundle. Only tests whose names match the pattern are run. */
  run(bundle: string, test: string, pattern: string) {
    return new Promise<Results & { log: string }>(done => {
      const env = { ...process.env, TMPDIR: this.folder }
      const child = spawn(this.program, [bundle, test, pattern], { env, timeout: longestTestMs })
      let output = ''
      const collect = (text: Buffer) => {
        output += text
      }
      child.stdout.on('data', collect)
      child.stderr.on('data', collect)
      // Unlike exit, close waits until both streams have ended, so the results aren't cut off.
      // After a timeout there is a signal instead of a code.
      child.on('close', (code, signal) => done(readOutput(output, `${signal ?? code}`)))
    })
  }
}

function readOutput(output: string, end: string): Results & { log: string } {
  const [log, found] = output.split('__RESULTS__')
  const results: Results = found
    ? JSON.parse(found.split('\n')[0])
    : { passed: 0, failures: [], needs: [] }
  // Without results, the run counts as one failure, so a crash can't look like a file without
  // tests. An uncaught error in the log is added even if every test passed.
  if (!found || /^UNCAUGHT /m.test(log)) {
    const message = found ? 'something failed beside the tests' : `the engine ended with ${end}`
    results.failures.push({ name: '(the file)', message, stack: log.slice(-3000) })
  }
  return { ...results, log }
}
