import type { Page } from 'playwright-core'
import { separateClocks, within } from '../tools/day/separatePhones'
import { followWaits } from './followWaits'

/** One clock for the phones, the truck and the office of a test. It goes as usual, and can leap. */
export class DayClock {
  private readonly pages: Page[] = []
  private readonly surroundings: { leadMs: number }
  /** Gives the whole process the usual time again. */
  readonly end = separateClocks()

  constructor(time: string) {
    this.surroundings = { leadMs: Date.parse(time) - Date.now() }
  }

  /** Whatever this begins lives by the clock. */
  run<T>(action: () => T) {
    return within(this.surroundings, action)
  }

  /** Before the page loads anything. */
  async add(page: Page) {
    const time = this.run(() => Date.now())
    // The browser reckons with the usual time.
    await within(undefined, () => page.clock.install({ time }))
    await page.addInitScript(followWaits)
    await page.addInitScript(neverTimeOut)
    this.pages.push(page)
  }

  /** As if all phones had slept so long. */
  async leap(minutes: number) {
    const ms = Math.round(60_000 * minutes)
    this.surroundings.leadMs += ms
    await within(undefined, () => Promise.all(this.pages.map(page => page.clock.fastForward(ms))))
  }
}

/** Runs in the page: answers come as quickly as ever. */
function neverTimeOut() {
  AbortSignal.timeout = () => new AbortController().signal
}
