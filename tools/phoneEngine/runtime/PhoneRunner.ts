/*
 * Lets Vitest run tests that are already in the bundle instead of importing them from disk.
 * Loading a test may call the replaced `vi.mock`, which hands its exports to `__standIn`, and
 * importFile waits for those that are made asynchronously.
 */
import type { RunnerTask, SerializedConfig } from 'vitest'
import { config, TestRunner, vi } from './loadVitest'

type Create = (importOriginal: () => Promise<unknown>) => unknown
declare const __r: (module: unknown) => unknown

const standIns: Promise<void>[] = []
const mock = (module: unknown, create?: Create) => {
  const exports = create?.(async () => __r(module))
  if (!(exports instanceof Promise)) return globalThis.__standIn(module, exports)
  standIns.push(exports.then(exports => globalThis.__standIn(module, exports)))
}
Object.assign(vi, { mock })

/** Finds the tests of a file in the bundle. Doesn't support snapshots. */
export class PhoneRunner extends TestRunner {
  constructor(private readonly files: Record<string, () => void>) {
    super(config as unknown as SerializedConfig)
    // Vitest uses this to measure imports for tools that aren't available here.
    Object.assign(this, {
      _otel: { $: (_name: string, _options: object, run: () => unknown) => run() },
    })
  }

  async importFile(path: string) {
    this.files[path]()
    await Promise.all(standIns)
  }

  async onBeforeRunSuite() {}
  async onAfterRunSuite() {}
  onAfterRunFiles() {}

  /**
   * The base method uses the snapshot client, so one that does nothing has to be in place before
   * the call.
   */
  onBeforeTryTask(test: RunnerTask) {
    const snapshotClient = { clearTest() {}, getSnapshotState() {} }
    Object.assign(this, { snapshotClient })
    super.onBeforeTryTask(test)
  }
}
