import { copyFileSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { build } from 'vite'

/** Makes one program of it that starts at once, since phones start again and again. */
export async function buildPhone() {
  // Inside the project, where its packages are found.
  const outDir = resolve(`node_modules/.cache/phones/${process.pid}`)
  await build({
    configFile: 'vitest.config.mts',
    logLevel: 'error',
    publicDir: false,
    build: {
      ssr: 'tools/phones/phone.ts',
      outDir,
      target: 'node20',
      rolldownOptions: { output: { codeSplitting: false } },
    },
  })
  // The program looks for its settings one folder above itself.
  copyFileSync('.env', join(outDir, '../.env'))
  return { program: join(outDir, 'phone.mjs'), remove: () => rmSync(outDir, { recursive: true }) }
}
