import { execSync } from 'node:child_process'
import { readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

const lock = '.installing'

const changed = file => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
const isInstalled = () => {
  const installed = changed('node_modules/.package-lock.json')
  return installed > 0 && installed >= changed('package-lock.json')
}

function takeLock() {
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' })
    return true
  } catch {
    return false
  }
}

function isHeld() {
  try {
    return process.kill(Number(readFileSync(lock, 'utf8')), 0)
  } catch {
    return false
  }
}

if (!isInstalled()) {
  // Of two commands started together one installs, or they ruin each other's packages.
  while (!takeLock()) {
    if (isHeld()) await sleep(500)
    else rmSync(lock, { force: true })
  }
  try {
    if (!isInstalled()) {
      console.log('Installing the packages. The first time this takes about a minute.')
      // Its warnings are about no package that is used in such a way.
      execSync('npm ci --include=dev --loglevel=error', { stdio: 'inherit' })
    }
  } finally {
    rmSync(lock)
  }
}
