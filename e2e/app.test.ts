import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { launchChromium } from './findChromium'
import { findLookFaults } from './findLookFaults'
import { buildWebApp, serve } from './webApp'

let folder: string
let browser: Browser
let site: Awaited<ReturnType<typeof serve>>

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'korvanta-web-'))
  ;[browser] = await Promise.all([launchChromium(), buildWebApp(folder)])
  site = await serve(folder)
}, 180_000)

afterAll(async () => {
  await browser?.close()
  site?.close()
  await rm(folder, { recursive: true, force: true })
})

async function open(page: Page) {
  const lines: string[] = []
  page.on('console', message => lines.push(message.text()))
  await page.goto(site.url)
  await page.getByRole('button', { name: 'LOG IN' }).waitFor()
  return lines
}

test('the application starts in its order, and again after a reload', async () => {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  for (const migrations of [true, false]) {
    const lines = await open(page)
    const states = lines.flatMap(line => line.match(/app loading state=(\w+)/)?.[1] ?? [])
    expect(states).toEqual(['INIT_SERVICES', 'INIT_SAGAS', 'RUNNING'])
    expect(lines.some(line => line.includes('migrating database'))).toBe(migrations)
    expect(lines.some(line => line.includes('database is at version=60'))).toBe(true)
    expect(lines.filter(line => / (WARN|ERROR) /.test(line))).toEqual([])
    page.removeAllListeners('console')
  }
  await page.close()
}, 60_000)

test.each([
  [360, 640],
  [390, 844],
  [800, 1280],
])(
  'every control looks as it should at %d × %d',
  async (width, height) => {
    const page = await browser.newPage({ viewport: { width, height } })
    await page.goto(`${site.url}/gallery`)
    const title = page.getByRole('heading', { name: 'GALLERY' })
    await title.waitFor()
    await page.evaluate(() => document.fonts.ready)
    expect(await findLookFaults(page)).toEqual([])
    await page.close()
  },
  60_000,
)

test('an error of a task shows the crash screen, which sends a report', async () => {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.addInitScript(() => {
    const get = () => {
      throw new Error('broken')
    }
    Object.defineProperty(navigator, 'onLine', { get })
  })
  await page.goto(site.url)
  await page.getByText('An unexpected error has occurred.').waitFor()
  await page.getByRole('button', { name: 'SEND APP DIAGNOSTIC REPORT' }).click()
  await page.getByText(/^Diagnostic ID: \w+/).waitFor()
  await page.close()
}, 60_000)

test('a build without one of its settings names it on the screen', async () => {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.route('**/*.js', async route => {
    const response = await route.fetch()
    const body = (await response.text()).replace('\\"FLEET_URL\\":', '\\"OTHER_URL\\":')
    await route.fulfill({ response, body })
  })
  await page.goto(site.url)
  await page.getByText('config setting FLEET_URL is missing').waitFor()
  await page.close()
}, 60_000)
