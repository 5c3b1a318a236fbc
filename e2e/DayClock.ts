import type { Page } from 'playwright-core'
import { separateClocks, within } from '../tools/day/separatePhones'
import { followWaits } from './followWaits'

/** A clock for a test's phones, truck and office. It runs at normal speed, and can jump ahead. */
export class DayClock {
  private readonly pages: Page[] = []
  private readonly surroundings: { leadMs: number }
  /** Restores the real time for the whole process. */
  readonly end = separateClocks()

  constructor(time: string) {
    this.surroundings = { leadMs: Date.parse(time) - Date.now() }
  }

  /** Runs an action by this clock, and everything that the action starts. */
  run<T>(action: () => T) {
    return within(this.surroundings, action)
  }

  /** Makes a page use this clock. Call it before the page loads anything. */
  async add(page: Page) {
    const time = this.run(() => Date.now())
    // Playwright needs the real time to set the page's clock.
    await within(undefined, () => page.clock.install({ time }))
    await page.addInitScript(followWaits)
    await page.addInitScript(neverTimeOut)
    this.pages.push(page)
  }

  /** Jumps ahead, as if all phones had been asleep for this long. */
  async leap(minutes: number) {
    const ms = Math.round(60_000 * minutes)
    this.surroundings.leadMs += ms
    await within(undefined, () => Promise.all(this.pages.map(page => page.clock.fastForward(ms))))
  }
}

/** Runs in the page. Turns off timeouts, because a jump of the clock would trigger them. */
function neverTimeOut() {
  AbortSignal.timeout = () => new AbortController().signal
}
