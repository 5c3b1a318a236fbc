import type { Page } from 'playwright-core'

/** In milliseconds of the machine; `performance` may have the clock of a test. */
export async function time(work: () => Promise<unknown>) {
  const start = process.hrtime.bigint()
  await work()
  return Number(process.hrtime.bigint() - start) / 1e6
}

export const median = (times: readonly number[]) =>
  times.toSorted((a, b) => a - b)[times.length >> 1]

/** In MB, without what nobody uses any more. */
export function measureHeap() {
  gc!()
  return process.memoryUsage().heapUsed / 2 ** 20
}

/** About a cheap phone. */
export const slowdown = 4

export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
}
