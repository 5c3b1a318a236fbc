import { defineConfig } from 'vitest/config'
import config from './vitest.config.mjs'

// `JITLESS=1` switches the engine's compilers off, which is how a phone's engine runs. Its own
// "--jitless" would do away with WebAssembly too, and so with SQLite.
const jitless = process.env.JITLESS
  ? ['--no-opt', '--no-sparkplug', '--no-maglev', '--regexp-interpret-all']
  : []

export default defineConfig({
  ...config,
  test: {
    ...config.test,
    include: ['tools/bench/run.ts', 'tools/bench/pagedForm.tsx'],
    fileParallelism: false,
    testTimeout: 1_800_000,
    disableConsoleIntercept: true,
    execArgv: [...jitless, '--expose-gc'],
  },
})
