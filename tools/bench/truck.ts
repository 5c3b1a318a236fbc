/*
 * Measures in a slowed-down Chromium what the messages of a simulated module cost the page. The
 * first phase times single messages while the truck drives, the second a hand-over of many records
 * after a lost link. A script inside the page collects the times, and `takeTimes` empties them, so
 * each phase sees only its own.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { launchChromium } from '../../e2e/findChromium'
import { connectModule, logIn } from '../../e2e/steps'
import { buildWebApp, serve } from '../../e2e/webApp'
import { listen } from '../simulator/listen'
import { median, throttleProcessor } from './measure'

const seconds = 30
const storedCount = 1000

/** Measures how much work a module's messages cause while the page shows the dashboard. */
export async function bench(report: (line: string) => void) {
  const folder = await mkdtemp(join(tmpdir(), 'truck-bench-'))
  await buildWebApp(folder)
  const site = await serve(folder)
  const module = new PtModule(new Truck([{ minutes: 60 }], Date.now()))
  const simulator = await listen({ modules: [module] })
  const browser = await launchChromium()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  // Has to come before the first navigation, so that the app finds the replaced `WebSocket` when
  // it loads.
  await page.addInitScript(watchMessages)
  await logIn(page, site.url)
  await page.getByRole('button', { name: 'CONTINUE' }).click()
  await connectModule(page, simulator.port, 'T-1')
  // Comes after the login and the connection, which therefore run at full speed.
  await throttleProcessor(page)

  module.enter(new Truck([{ minutes: 600, speed: 88 }], Date.now()))
  await page.getByText('IN MOTION').waitFor()
  // Throws away what was collected during the login and the connection.
  await takeTimes(page)
  await page.waitForTimeout(1000 * seconds)
  const { messages } = await takeTimes(page)
  report(
    `a streamed record, from its message to the redrawn dashboard: ${median(messages).toFixed(1)} ms`,
  )

  module.loseLink(3000)
  const halts: Leg[] = Array.from({ length: storedCount }, (_, index) => ({
    minutes: 0.5,
    speed: index % 2 ? 88 : 0,
  }))
  // The 1000 halts of half a minute last 30,000,000 ms, and the truck started just as long ago. So
  // they all lie in the past and the leg of 60 minutes begins now.
  module.enter(new Truck([...halts, { minutes: 60 }], Date.now() - 30_000 * storedCount))
  const findStatus = (text: string) =>
    page.getByRole('button', { name: `Device status: ${text}`, exact: true })
  // Without this wait, the status from before the lost link could pass for the new one.
  await findStatus('OFFLINE').waitFor()
  const start = Date.now()
  // Playwright would give up after 30 s by default.
  await findStatus('ONLINE').waitFor({ timeout: 600_000 })
  const { blocks } = await takeTimes(page)
  const took = ((Date.now() - start) / 1000).toFixed(0)
  // The 0 covers a run without long blocks, where `Math.max` would return -Infinity.
  report(
    `hand-over of ${storedCount} records: ${took} s, longest block ${Math.max(0, ...blocks).toFixed(0)} ms`,
  )
  await browser.close()
  await simulator.close()
  site.close()
  await rm(folder, { recursive: true })
}

interface Times {
  /** The time from each message until its immediate effects are done. */
  messages: number[]
  /** Times of at least 50 ms in which the page was blocked. */
  blocks: number[]
}

/**
 * Playwright sends the source of this function to the page, so it can't use values of this module,
 * only types.
 */
function watchMessages() {
  const times: Times = { messages: [], blocks: [] }
  class WatchedSocket extends WebSocket {
    constructor(url: string, protocols?: string[]) {
      super(url, protocols)
      // Added in the constructor, before the app can add a listener of its own, so the clock
      // starts ahead of the app's work.
      this.addEventListener('message', () => {
        const start = performance.now()
        // The posted message arrives as a task of its own, after the other listeners and their
        // microtasks are done.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => times.messages.push(performance.now() - start)
        port2.postMessage(null)
      })
    }
  }
  Object.assign(window, { WebSocket: WatchedSocket, times })
  new PerformanceObserver(list => {
    times.blocks.push(...list.getEntries().map(({ duration }) => duration))
  }).observe({ type: 'longtask' })
}

/** Returns the times since the previous call. */
const takeTimes = (page: Page) =>
  page.evaluate(() => {
    const { times } = window as unknown as { times: Times }
    // `splice` empties the arrays in place, since the page's script keeps pushing to the same
    // ones.
    return { messages: times.messages.splice(0), blocks: times.blocks.splice(0) }
  })
