/*
 * Reports the browser's long tasks on a throttled processor in two phases, first while the map
 * loads and then while simulated positions keep arriving. Scripts installed before a reload
 * replace geolocation and collect the durations in an array on the page's window. Reading empties
 * that array, so a phase reports only what arrived since the previous read.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

/** Long enough to draw everything. */
const loadingMs = 15_000
const drivingMs = 30_000

/** Measures how long the page is blocked while the map loads, and while it follows the truck. */
export async function bench(report: (line: string) => void) {
  const { page, context, close } = await openBrowser()
  await context.grantPermissions(['geolocation'])
  // Init scripts run only in documents created afterwards, so both of them need the reload below.
  await page.addInitScript(simulateDrive)
  await page.addInitScript(() => {
    const stretches: number[] = []
    const observer = new PerformanceObserver(list => {
      for (const { duration } of list.getEntries()) stretches.push(duration)
    })
    observer.observe({ type: 'longtask' })
    Object.assign(window, { stretches })
  })
  await throttleProcessor(page)
  report(`stretches over 50 ms with a processor ${slowdownFactor} times slower`)
  await page.reload()
  await page.getByRole('button', { name: 'Duty status' }).last().waitFor()
  // Discards what the start of the app collected, so that the first figure begins here.
  await takeStretches(page)
  await page.getByRole('region', { name: 'Map' }).waitFor()
  await sleep(loadingMs)
  report(`while the map loads: ${describe(await takeStretches(page))}`)
  await sleep(drivingMs)
  report(`in ${drivingMs / 1000} s behind the truck: ${describe(await takeStretches(page))}`)
  await close()
}

/** Drives north from Kansas City at 65 mph. Runs in the page. */
function simulateDrive() {
  // Playwright sends this function to the page as source text, so it can't use this module's
  // constants or imports.
  let latitude = 39.1
  const watchPosition = (onPosition: (position: object) => void) =>
    setInterval(() => {
      // At 65 mph a truck covers about 29 m a second, and 0.00026 degrees of latitude, at roughly
      // 111 km a degree, are 28.9 m.
      latitude += 0.00026
      onPosition({ coords: { latitude, longitude: -94.58 }, timestamp: Date.now() })
    }, 1000)
  const clearWatch = (id: number) => clearInterval(id)
  Object.defineProperty(navigator, 'geolocation', { value: { watchPosition, clearWatch } })
}

/** Returns the stretches since the previous call. */
const takeStretches = (page: Page) =>
  page.evaluate(() => (window as unknown as { stretches: number[] }).stretches.splice(0))

/**
 * Math.max of an empty list would give -Infinity, hence the case for none.
 */
const describe = (stretches: readonly number[]) =>
  stretches.length === 0
    ? 'none'
    : `${stretches.length}, the longest ${Math.max(...stretches).toFixed(0)} ms`
