import { accessSync, constants, mkdirSync, writeFileSync } from 'node:fs'
import { delimiter, join, resolve } from 'node:path'
import { chromium, type LaunchOptions } from 'playwright-core'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** Starts an installed browser, or the one from the npm package if there is none. */
export async function launchChromium() {
  try {
    const options = await findChromium()
    // Show scroll bars, as on ordinary computers.
    return await chromium.launch({ ...options, ignoreDefaultArgs: ['--hide-scrollbars'] })
  } catch (cause) {
    throw new Error(
      'The browser test needs Chromium or Chrome. Install one, or set CHROMIUM to its path.',
      { cause },
    )
  }
}

export async function findChromium(): Promise<LaunchOptions> {
  const installed = process.env.CHROMIUM || findOnPath()
  if (installed) return { executablePath: installed }
  if (process.platform !== 'linux' || process.arch !== 'x64') return { channel: 'chrome' }
  return { executablePath: await unpackChromium() }
}

function findOnPath() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders
    .flatMap((folder: string) => names.map(name => join(folder, name)))
    .find(isExecutable)
}

function isExecutable(file: string) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

// The package's own settings only look for fonts in /tmp, and text without a font has no height.
const fontSettings = `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig><dir prefix="relative">fonts</dir></fontconfig>
`

/**
 * Unpacks the browser from its package. AWS_EXECUTION_ENV makes it include its own libraries, and
 * TMPDIR gives each checkout its own copy.
 */
async function unpackChromium() {
  const { TMPDIR } = process.env
  const folder = resolve('node_modules/.cache/chromium')
  mkdirSync(folder, { recursive: true })
  process.env.AWS_EXECUTION_ENV = 'AWS_Lambda_nodejs20.x'
  process.env.TMPDIR = folder
  try {
    const { default: packaged } = await import('@sparticuz/chromium')
    const file = await packaged.executablePath()
    writeFileSync(join(folder, 'fonts/fonts.conf'), fontSettings)
    return file
  } finally {
    if (TMPDIR === undefined) delete process.env.TMPDIR
    else process.env.TMPDIR = TMPDIR
  }
}
