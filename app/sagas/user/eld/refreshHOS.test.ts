import { editHeaderFields, maybeRotateDailyLog, setLogs } from 'app/actions/dailyLog'
import { SET_USER } from 'app/actions/profile/types'
import { UPDATE_HOS } from 'app/actions/violations'
import { openLogBook } from 'simulation/testing/logBook'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refreshHOS } from './refreshHOS'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
})

async function start() {
  const book = await openLogBook()
  const { dispatch, getState, store, actionTypes } = book
  const rules = { vehicleType: 'property', dutyCycleType: '70/8' }
  dispatch({ type: SET_USER, user: getState().user!.clone(rules) })
  await dispatch(maybeRotateDailyLog())
  const task = store.runSaga(refreshHOS)
  const countRefreshes = () => actionTypes.filter(type => type === UPDATE_HOS).length
  return { ...book, task, countRefreshes }
}

test('a burst of log changes is debounced into one refresh of the hours', async () => {
  const { task, dispatch, getLogs, countRefreshes } = await start()
  // The first refresh changed the logs, which triggered the second one.
  await vi.advanceTimersByTimeAsync(2000)
  expect(countRefreshes()).toBe(2)
  for (let i = 0; i < 10; i++) {
    dispatch(setLogs([...getLogs()]))
    await vi.advanceTimersByTimeAsync(100)
  }
  await vi.advanceTimersByTimeAsync(390)
  expect(countRefreshes()).toBe(2)
  await vi.advanceTimersByTimeAsync(2000)
  expect(countRefreshes()).toBe(3)
  task.cancel()
})

test('a change during a refresh is included', async () => {
  const { task, dispatch, getState, getLogs } = await start()
  await vi.advanceTimersByTimeAsync(2000)
  dispatch(setLogs([...getLogs()]))
  await vi.advanceTimersByTimeAsync(499)
  const changed = dispatch(editHeaderFields(getLogs()[0].date, { trailerInfo: '7' }))
  vi.advanceTimersByTime(1)
  await changed
  await vi.advanceTimersByTimeAsync(2000)
  const { violations, dailyLogs } = getState()
  expect(violations.hosSnapshot?.sourceSequenceNo).toBe(dailyLogs.maxSequenceNo)
  expect(dailyLogs.today?.violations.map(violation => violation.isCleared)).toEqual([true, false])
  task.cancel()
})
