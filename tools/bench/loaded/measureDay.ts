import type { Page } from 'playwright-core'
import { findStore } from '../../../e2e/appStore'
import { followWaits } from '../../../e2e/followWaits'
import { moveClock } from '../../phones/moveClock'
import { type LoadedPhone, routeNorth } from './openLoadedPhone'

const hourMs = 3_600_000
const stepMs = 10_000

/** Measures the page's heap an hour into a drive and at its end, in MB. */
export async function measureDay(phone: LoadedPhone, hours: number) {
  const page = await phone.context.newPage()
  await page.clock.install({ time: Date.now() })
  await page.addInitScript(followWaits)
  await page.addInitScript(removeTemporal)
  await page.goto(phone.url)
  await phone.receiveMessages(page)
  phone.drive(...routeNorth)
  const store = await findStore(page)
  /** Waits until the page has stored everything. Only then may time move on. */
  const catchUp = () =>
    store.evaluate(({ dispatch }) => dispatch(({ db }) => db.dispatch(async () => {})))

  const advanceTimeTo = async (hour: number, from = 0) => {
    for (let passed = from * hourMs; passed < hour * hourMs; passed += stepMs) {
      moveClock(passed / 60_000)
      phone.module.stream()
      await page.clock.fastForward(stepMs)
      await catchUp()
    }
    return measureHeap(page)
  }
  const sizes = [await advanceTimeTo(1), await advanceTimeTo(hours, 1)]
  moveClock(0)
  return sizes
}

/** Runs in the page. Without the browser's `Temporal`, the app uses its own, which asks `Date`. */
function removeTemporal() {
  Reflect.deleteProperty(globalThis, 'Temporal')
}

async function measureHeap(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return usedSize / 2 ** 20
}
