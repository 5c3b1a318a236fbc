/*
 * Runs `rotateDailyLogs` on a log book with a simulated clock and checks when new logs appear.
 * `startAt` sets the clock, creates the first log and then starts the saga, in this order, so that
 * the saga finds a current day. It loops without end, so each test cancels it.
 */
import { SET_APP_STATE } from 'app/actions/app/types'
import { maybeRotateDailyLog } from 'app/actions/dailyLog'
import { openLogBook } from 'simulation/testing/logBook'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { rotateDailyLogs } from './rotateDailyLogs'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
})

async function startAt(time: string, startTime = '00:00:00') {
  vi.setSystemTime(Date.parse(time))
  const book = await openLogBook({ startTime })
  await book.dispatch(maybeRotateDailyLog())
  const task = book.store.runSaga(rotateDailyLogs)
  return { ...book, task }
}

// When the clocks change, 02:30 is skipped in spring and 01:30 comes twice in fall.
test.each([
  ['2024-03-09', '00:00:00', 95],
  ['2024-03-09', '02:30:00', 95],
  ['2024-11-02', '00:00:00', 97],
  ['2024-11-02', '01:30:00', 97],
])('four days from %s, each starting at %s, have %d hours', async (date, startTime, hours) => {
  const { task, getLogs } = await startAt(`${date}T12:00:00-06:00`, startTime)
  while (getLogs().length < 4) {
    const { endTime } = getLogs().at(-1)!
    const count = getLogs().length
    // Stops one millisecond before the end of the day, when no new log may exist. The next 1000 ms
    // pass both the end and the saga's margin of 500 ms.
    await vi.advanceTimersByTimeAsync(endTime.epochMilliseconds - Date.now() - 1)
    expect(getLogs()).toHaveLength(count)
    await vi.advanceTimersByTimeAsync(1000)
    expect(getLogs()).toHaveLength(count + 1)
    expect(getLogs().at(-1)!.startTime).toEqual(endTime)
  }
  const end = getLogs().at(-1)!.endTime
  // Four days have 96 hours, less one in spring and plus one in fall.
  expect(getLogs()[0].startTime.until(end).total('hours')).toBe(hours)
  task.cancel()
})

test('a phone that sleeps past the end of the day starts the next day when it wakes up', async () => {
  const { task, dispatch, getLogs } = await startAt('2024-03-05T23:59:00-06:00')
  // Moves the clock without firing timers, like a phone that sleeps. The action below then ends
  // the saga's wait.
  vi.setSystemTime(Date.parse('2024-03-06T07:00:00-06:00'))
  dispatch({ type: SET_APP_STATE, appState: 'active' })
  await vi.advanceTimersByTimeAsync(0)
  expect(getLogs().map(log => log.date)).toEqual(['2024-03-05', '2024-03-06'])
  task.cancel()
})

test('a clock that is set back over midnight does not change the logs', async () => {
  // Three seconds after midnight, so the clock then goes back five seconds into the previous day.
  const { task, dispatch, getLogs } = await startAt('2024-03-06T00:00:03-06:00')
  vi.setSystemTime(Date.parse('2024-03-05T23:59:58-06:00'))
  await dispatch(maybeRotateDailyLog())
  expect(task.isRunning()).toBe(true)
  expect(getLogs().map(log => log.date)).toEqual(['2024-03-06'])
  task.cancel()
})
