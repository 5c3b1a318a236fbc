/*
 * Checks when a throttle starts its operations and what their callers get back. Each operation
 * notes the fake time of its start, sleeps, and then returns its name or throws. The clock moves
 * only when the test advances it, so the start times can be compared exactly.
 */
import { sleep } from 'app/core/async/sleep'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OperationThrottle } from './OperationThrottle'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('operations start in order with a pause in between, however long they take and even if they fail', async () => {
  // Two operations per second make a pause of 500 ms, so `a`, `b` and `c` start at 0, 500 and
  // 1000, although `a` runs until 2000.
  const throttle = new OperationThrottle({ operationsPerSecond: 2 })
  const begin = Date.now()
  const starts: [string, number][] = []
  const run = (name: string, duration: number) =>
    throttle.add(async () => {
      starts.push([name, Date.now() - begin])
      await sleep(duration)
      if (name === 'b') throw new Error('b failed')
      return name
    })

  // `allSettled` handles the rejection of `b` from the outset. Without it, the error would go
  // unhandled while the clock advances.
  const results = Promise.allSettled([run('a', 2000), run('b', 10), run('c', 10)])
  await vi.advanceTimersByTimeAsync(5000)
  // The pause after `c` ended at 1500, so `d` starts at once at 5000. Idle time is neither added
  // to its wait nor saved up.
  const late = run('d', 0)
  await vi.advanceTimersByTimeAsync(10)
  expect(starts).toEqual([
    ['a', 0],
    ['b', 500],
    ['c', 1000],
    ['d', 5000],
  ])
  expect(await late).toBe('d')
  expect(await results).toMatchObject([
    { value: 'a' },
    { reason: { message: 'b failed' } },
    { value: 'c' },
  ])
})
