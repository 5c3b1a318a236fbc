import { execSync } from 'node:child_process'
import { statSync } from 'node:fs'

const changed = file => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
const installed = changed('node_modules/.package-lock.json')
if (installed === 0 || installed < changed('package-lock.json')) {
  console.log('Installing the packages. The first time this takes about a minute.')
  execSync('npm ci --include=dev', { stdio: 'inherit' })
}
