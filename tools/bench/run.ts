import { readdirSync } from 'node:fs'
import { test } from 'vitest'

interface Program {
  bench: (report: (line: string) => void) => Promise<void>
}

// `pagedForm.tsx` is a test with a page of its own.
const helpers = [
  'run.ts',
  'measure.ts',
  'openBrowser.ts',
  'pagedForm.tsx',
  'pastLogs.ts',
  'SlowLine.ts',
]
const files = readdirSync(import.meta.dirname).filter(
  file => file.includes('.') && !helpers.includes(file),
)

// `npm run bench -- -t database` runs only one of these.
test.each(files.map(file => [file.replace(/\.tsx?$/, ''), file]))('%s', async (name, file) => {
  const { bench }: Program = await import(/* @vite-ignore */ `./${file}`)
  console.log(`\n${name}`)
  await bench(line => console.log(`  ${line}`))
})
