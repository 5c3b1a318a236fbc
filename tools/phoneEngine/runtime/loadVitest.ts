/*
 * Loads Vitest outside its usual worker by first supplying the configuration and worker state that
 * it looks for in globals. These have to be set before `load` runs at the end, so Vitest is loaded
 * with require there rather than with an import, which would run first.
 */
import { host } from './host'

/** The settings of vitest.config.mts, and others that Vitest's parts need. */
export const config = {
  root: host.cwd(),
  testTimeout: 60_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 15_000 } },
  fakeTimers: { loopLimit: 10_000, shouldClearNativeTimers: true },
  sequence: { hooks: 'stack', setupFiles: 'parallel', shuffle: false },
  snapshotOptions: { updateSnapshot: 'none', snapshotEnvironment: {} },
  experimental: { importDurations: { limit: 0 } },
  setupFiles: [],
  tags: [],
  retry: 0,
  maxConcurrency: 5,
  testNamePattern: new RegExp(host.arguments()[1] ?? ''),
}

Object.assign(globalThis, {
  __vitest_worker__: {
    config,
    ctx: { pool: 'phone' },
    environment: { name: 'phone' },
    metaEnv: process.env,
    providedContext: {},
    evaluatedModules: { getModuleById() {} },
    onCleanup() {},
  },
})

class PlainEvent {
  constructor(readonly type: string) {}
}

function load(): typeof import('vitest') {
  // Vitest's assertions need these while they load, but no phone has them.
  const missing = { EventTarget: require('event-target-shim').EventTarget, Event: PlainEvent }
  Object.assign(globalThis, missing)
  const vitest = require('vitest')
  // Makes Vitest finish loading its assertions while EventTarget and Event still exist.
  vitest.expect(1).toBe(1)
  // Has to be loaded by hand, since the configuration above lists no setup files.
  require('simulation/testing/setUp')
  // Removed again so that the tested code misses them as it would on a phone.
  for (const name in missing) Reflect.deleteProperty(globalThis, name)
  return vitest
}

export const { TestRunner, vi } = load()
