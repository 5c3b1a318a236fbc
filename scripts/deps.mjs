import { execSync } from 'node:child_process'
import { readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

// Expo loads modules with `require`, which older versions can't. On those, npm also leaves out
// packages without a warning.
if (!process.features.require_module) {
  console.error(`Node ${process.versions.node} is too old. Use Node 20.19+ or 22.13+.`)
  process.exit(1)
}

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
    const holder = Number(readFileSync(lock, 'utf8'))
    // In a container, a process can get the ID of one that was stopped while it installed.
    return holder !== process.pid && process.kill(holder, 0)
  } catch {
    return false
  }
}

if (!isInstalled()) {
  // If two commands start at the same time, only one installs. Otherwise, they break the packages.
  while (!takeLock()) {
    if (isHeld()) await sleep(500)
    else rmSync(lock, { force: true })
  }
  try {
    if (!isInstalled()) {
      console.log('Installing the packages. The first time this takes about a minute.')
      // Hide warnings, because they don't apply to how this project uses the packages.
      execSync('npm ci --include=dev --loglevel=error', { stdio: 'inherit' })
    }
  } finally {
    rmSync(lock)
  }
}
