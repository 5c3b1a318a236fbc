import { copyFileSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { build } from 'vite'

/** Bundles the phone into one file that starts quickly, because phones are started often. */
export async function buildPhone() {
  // The program finds its packages only inside the project.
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
  // The program looks for its settings in the parent folder.
  copyFileSync('.env', join(outDir, '../.env'))
  return { program: join(outDir, 'phone.mjs'), remove: () => rmSync(outDir, { recursive: true }) }
}
