import './node/globals'
import './DateTimeFormat'
import 'expo/src/winter'
import 'app/polyfills'
import { startTests } from '@vitest/runner'
import { setSafeTimers } from '@vitest/utils/timers'
import { host } from './host'
import { Response } from './node/web'
import { PhoneRunner } from './PhoneRunner'
import { readResults } from './readResults'

/** Runs the test file in the first argument. Only tests that match the second argument are run. */
export async function run(files: Record<string, () => void>) {
  try {
    Object.assign(globalThis, { Response })
    setSafeTimers()
    const [file] = await startTests([host.arguments()[0]], new PhoneRunner(files))
    host.print(`\n__RESULTS__${JSON.stringify(readResults(file))}`)
    process.exit(0)
  } catch (error) {
    host.print(`UNCAUGHT ${(error as Error).stack}`)
    process.exit(1)
  }
}
