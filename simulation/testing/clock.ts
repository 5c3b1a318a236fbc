import { sleep } from 'app/core/async/sleep'
import { onTestFinished, vi } from 'vitest'

/** Sets the time until the end of the test. The clock runs normally, or faster in `advanceTime`. */
export function startClock(now: string) {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'],
    now: Date.parse(now),
    shouldAdvanceTime: true,
  })
  onTestFinished(() => void vi.useRealTimers())
}

/** Stops the clock at a time until the end of the test. Timers run normally. */
export function holdClock(now: string) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(now) })
  onTestFinished(() => void vi.useRealTimers())
}

/** Lets time pass as fast as the machine can. Timers run in order, and their effects take place. */
export async function advanceTime(duration: Temporal.DurationLike) {
  await runTimersUntil(sleep(Temporal.Duration.from(duration).total('milliseconds')))
}

/** Lets time pass until the work is done. */
export async function runTimersUntil<T>(work: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => {
    isOver = true
  }
  work.then(end, end)
  while (true) {
    // First do everything that needs no time.
    await new Promise(resolve => setImmediate(resolve))
    if (isOver) return work
    vi.advanceTimersToNextTimer()
  }
}
