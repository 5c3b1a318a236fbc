import { onTestFinished, vi } from 'vitest'

/** Until the end of the test it is the given time. The clock runs on as usual, or faster in `pass`. */
export function startClock(now: string) {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
    now: Date.parse(now),
    shouldAdvanceTime: true,
  })
  onTestFinished(() => void vi.useRealTimers())
}

/** Lets time pass as fast as the machine can: what is due happens in its order, and has its effects. */
export async function pass(duration: Temporal.DurationLike) {
  let isOver = false
  const end = () => {
    isOver = true
  }
  setTimeout(end, Temporal.Duration.from(duration).total('milliseconds'))
  while (!isOver) {
    vi.advanceTimersToNextTimer()
    await new Promise(resolve => setImmediate(resolve))
  }
}
