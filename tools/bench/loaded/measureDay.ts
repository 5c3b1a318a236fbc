import type { Page } from 'playwright-core'
import { findStore } from '../../../e2e/appStore'
import { moveClock } from '../../phones/moveClock'
import { type LoadedPhone, wayNorth } from './openLoadedPhone'

const hourMs = 3_600_000
const stepMs = 10_000

/** The page's heap an hour into a drive and at its end, in MB. */
export async function measureDay(phone: LoadedPhone, hours: number) {
  const page = await phone.context.newPage()
  await page.clock.install({ time: Date.now() })
  await page.addInitScript(followClock)
  await page.goto(phone.url)
  await phone.receiveMessages(page)
  phone.drive(...wayNorth)
  const store = await findStore(page)
  /** Only when the page has stored all does time go on. */
  const catchUp = () =>
    store.evaluate(({ dispatch }) => dispatch(({ db }) => db.dispatch(async () => {})))

  const passTo = async (hour: number, from = 0) => {
    for (let passed = from * hourMs; passed < hour * hourMs; passed += stepMs) {
      moveClock(passed / 60_000)
      phone.module.stream()
      await page.clock.fastForward(stepMs)
      await catchUp()
    }
    return measureHeap(page)
  }
  const sizes = [await passTo(1), await passTo(hours, 1)]
  moveClock(0)
  return sizes
}

/** Runs in the page, in which only `Date` and the page's own timers can be told the time. */
function followClock() {
  // The application brings another one then, which asks `Date`.
  Reflect.deleteProperty(globalThis, 'Temporal')
  // The application puts its own in their place, which ask that worker.
  const { clearInterval, setInterval, setTimeout } = globalThis
  const timers = new Map<number, ReturnType<typeof setTimeout>>()
  const { postMessage } = Worker.prototype
  // One of the workers does nothing but wait.
  Worker.prototype.postMessage = function post(message, ...options: []) {
    const isWait =
      message && Object.keys(message).every(key => ['id', 'kind', 'delay'].includes(key))
    if (!isWait) return postMessage.call(this, message, ...options)
    const { id, kind, delay } = message
    clearInterval(timers.get(id))
    timers.delete(id)
    const end = () => {
      if (kind === 'setTimeout') timers.delete(id)
      this.onmessage?.(new MessageEvent('message', { data: id }))
    }
    if (kind)
      timers.set(id, kind === 'setInterval' ? setInterval(end, delay) : setTimeout(end, delay))
  }
}

async function measureHeap(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return usedSize / 2 ** 20
}
