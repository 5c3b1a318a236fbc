/*
 * Times nine loads of the app in new tabs of one browser context, then adds up the files that
 * those loads asked for. A listener on the context gathers the paths meanwhile, and a set keeps
 * each path once over all rounds. Sizes come from the built files on disk rather than from the
 * network, and are compressed here for the second figure.
 */
import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { BrowserContext, Page } from 'playwright-core'
import { logCount } from './dailyLog'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

const rounds = 9

/** Measures the time from loading the page until a driver with full logs can press the status. */
export async function bench(report: (line: string) => void) {
  const { folder, url, context, page, close } = await openBrowser()
  // Only the tab is closed. Its context, in which the driver logged in, goes on to serve the
  // rounds.
  await page.close()

  const times: number[] = []
  const paths = new Set<string>()
  context.on('request', request => {
    if (request.url().startsWith(url)) paths.add(new URL(request.url()).pathname)
  })
  for (let round = 0; round < rounds; round++) times.push(await load(context, url))
  report(
    `page load to dashboard with ${logCount} full logs, processor ${slowdownFactor} times slower: ${median(times).toFixed(0)} ms, at best ${Math.min(...times).toFixed(0)} ms`,
  )
  const files = [...paths].map(path => readFile(join(folder, extname(path) ? path : 'index.html')))
  const contents = await Promise.all(files)
  const sum = (sizes: number[]) => sizes.reduce((a, b) => a + b) / 2 ** 20
  const size = sum(contents.map(content => content.length))
  const compressed = sum(contents.map(content => gzipSync(content).length))
  report(`${files.length} files, ${size.toFixed(2)} MB, compressed ${compressed.toFixed(2)} MB`)

  await close()
}

async function load(context: BrowserContext, url: string) {
  const page = await context.newPage()
  // The throttle was set through a session of one page, so each new tab needs it again.
  await throttleProcessor(page)
  const ms = await waitForHours(page, url)
  await page.close()
  return ms
}

/** Measures the time from loading the page until the driver can press the duty status. */
export async function waitForHours(page: Page, url: string) {
  await page.goto(url, { waitUntil: 'commit' })
  const time = await page.waitForFunction(() => {
    const button = document.querySelector('[aria-label^="Duty status"]')
    if (!button) return null
    const { x, y, width, height } = button.getBoundingClientRect()
    const uppermost = document.elementFromPoint(x + width / 2, y + height / 2)
    // A covered button doesn't count: the element at its centre must be the button or lie inside
    // it. The clock of the page starts with the navigation, and its value is truthy, so it both
    // ends the wait and becomes the result.
    return button.contains(uppermost) && performance.now()
  })
  return (await time.jsonValue()) as number
}
