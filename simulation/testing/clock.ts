import { sleep } from 'app/core/async/sleep'
import { onTestFinished, vi } from 'vitest'

/** Until the end of the test it is the given time. The clock runs on as usual, or faster in `pass`. */
export function startClock(now: string) {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'],
    now: Date.parse(now),
    shouldAdvanceTime: true,
  })
  onTestFinished(() => void vi.useRealTimers())
}

/** Until the end of the test it is the given time, or what the test sets. Timers run as usual. */
export function holdClock(now: string) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(now) })
  onTestFinished(() => void vi.useRealTimers())
}

/** Lets time pass as fast as the machine can: what is due happens in its order, and has its effects. */
export async function pass(duration: Temporal.DurationLike) {
  await passUntil(sleep(Temporal.Duration.from(duration).total('milliseconds')))
}

/** The same until the work is done. */
export async function passUntil<T>(work: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => {
    isOver = true
  }
  work.then(end, end)
  while (true) {
    // First whatever needs no time.
    await new Promise(resolve => setImmediate(resolve))
    if (isOver) return work
    vi.advanceTimersToNextTimer()
  }
}
