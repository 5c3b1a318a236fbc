import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { type BrowserContext, chromium } from 'playwright-core'
import { findDemoDriver } from 'simulation/backend/seed'
import { findChromium } from '../../e2e/findChromium'
import { logIn } from '../../e2e/steps'
import { buildWebApp, driverBuild, serve } from '../../e2e/webApp'
import { listen } from '../backend/listen'
import { logCount } from './dailyLog'
import { median, slowDown, slowdown } from './measure'
import { makeLogs } from './sync'

const rounds = 9

/** From the load of the page until a driver with full logs can press the duty status. */
export async function bench(report: (line: string) => void) {
  const folder = await mkdtemp(join(tmpdir(), 'page-bench-'))
  await buildWebApp(folder, driverBuild)
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const driver = findDemoDriver(backend.db)
  backend.db.logBooks.save({ id: driver.id, hos_snapshot: null, ...(await makeLogs()) })
  const site = await serve(folder, { API_URL: url })
  // A browser without a folder of its own reads its files many times slower.
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), {
    ...(await findChromium()),
    viewport: { width: 390, height: 844 },
  })
  const firstPage = await context.newPage()
  await logIn(firstPage, site.url)
  await firstPage.getByRole('button', { name: 'Duty status' }).click()
  await firstPage.close()

  const times: number[] = []
  const paths = new Set<string>()
  context.on('request', request => {
    if (request.url().startsWith(site.url)) paths.add(new URL(request.url()).pathname)
  })
  for (let round = 0; round < rounds; round++) times.push(await load(context, site.url))
  report(
    `page load to dashboard with ${logCount} full logs, processor ${slowdown} times slower: ${median(times).toFixed(0)} ms, at best ${Math.min(...times).toFixed(0)} ms`,
  )
  const files = [...paths].map(path => readFile(join(folder, extname(path) ? path : 'index.html')))
  const contents = await Promise.all(files)
  const sum = (sizes: number[]) => sizes.reduce((a, b) => a + b) / 2 ** 20
  const size = sum(contents.map(content => content.length))
  const compressed = sum(contents.map(content => gzipSync(content).length))
  report(`${files.length} files, ${size.toFixed(2)} MB, compressed ${compressed.toFixed(2)} MB`)

  await context.close()
  site.close()
  await close()
  await rm(folder, { recursive: true })
}

async function load(context: BrowserContext, url: string) {
  const page = await context.newPage()
  await slowDown(page)
  await page.goto(url, { waitUntil: 'commit' })
  const time = await page.waitForFunction(() => {
    const button = document.querySelector('[aria-label^="Duty status"]')
    if (!button) return null
    const { x, y, width, height } = button.getBoundingClientRect()
    const uppermost = document.elementFromPoint(x + width / 2, y + height / 2)
    return button.contains(uppermost) && performance.now()
  })
  const ms = await time.jsonValue()
  await page.close()
  return ms as number
}
