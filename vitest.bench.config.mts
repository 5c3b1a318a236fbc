import { defineConfig } from 'vitest/config'
import config from './vitest.config.mjs'

// `JITLESS=1` turns off Node's compilers, because the JavaScript engine on phones has none. Node's
// own "--jitless" would also turn off WebAssembly, which SQLite needs.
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
