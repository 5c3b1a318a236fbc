import { defineConfig } from 'vitest/config'
import config from './vitest.config.mjs'

// `JITLESS=1` switches the engine's compiler off, which is how a phone's engine runs.
export default defineConfig({
  ...config,
  test: {
    ...config.test,
    include: ['tools/bench/run.ts'],
    testTimeout: 600_000,
    disableConsoleIntercept: true,
    execArgv: [...(process.env.JITLESS ? ['--jitless'] : []), '--expose-gc'],
  },
})
