// Runs a program written in TypeScript, which Node can't by itself:
// node tools/run.mjs tools/kills/kill.ts
import { resolve } from 'node:path'
import { loadConfigFromFile, runnerImport } from 'vite'

const env = { command: 'serve', mode: 'development' }
const { config } = await loadConfigFromFile(env, 'vitest.config.mts')
await runnerImport(resolve(process.argv[2]), { resolve: config.resolve, define: config.define })
