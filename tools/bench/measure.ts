import type { Page } from 'playwright-core'

/** Returns milliseconds of the machine's clock, because a test may have replaced `performance`. */
export async function time(work: () => Promise<unknown>) {
  const start = process.hrtime.bigint()
  await work()
  return Number(process.hrtime.bigint() - start) / 1e6
}

export const median = (times: readonly number[]) =>
  times.toSorted((a, b) => a - b)[times.length >> 1]

/** Returns the size of the heap in MB, after a garbage collection. */
export function measureHeap() {
  gc!()
  return process.memoryUsage().heapUsed / 2 ** 20
}

/** How many times slower than this machine a cheap phone is, roughly. */
export const slowdownFactor = 4

export async function throttleProcessor(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdownFactor })
}
