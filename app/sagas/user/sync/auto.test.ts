import { fcmMessageReceived } from 'app/actions/app'
import { SET_ONLINE_FLAG } from 'app/actions/app/types'
import { BEGIN_SYNC, forceSync, lazySync, needsSync } from 'app/actions/sync'
import { routineWatcherSaga } from 'app/core/store'
import { delay, interrupt, take, thread } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { FcmMessage } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { autoSyncTask } from './auto'

/** Replaces the sync of each resource with one that takes a second. */
const exchange = vi.hoisted(() => ({ error: null as Error | null }))
vi.mock('./handlers', async importOriginal => {
  const { uploadHandlers } = await importOriginal<typeof import('./handlers')>()
  function* handler() {
    yield* delay(1000)
    if (exchange.error) throw exchange.error
  }
  return {
    downloadHandlers: [],
    uploadHandlers: Object.fromEntries(Object.keys(uploadHandlers).map(name => [name, handler])),
  }
})

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  exchange.error = null
})
afterEach(() => {
  vi.useRealTimers()
})

const { UPLOAD_DAILY_LOGS, UPLOAD_DVIRS } = SyncResources
const advanceTime = (ms: number) => vi.advanceTimersByTimeAsync(ms)

function start(isPending = false) {
  const store = createAppStore({} as Services)
  if (isPending) store.dispatch(needsSync([UPLOAD_DAILY_LOGS]))
  const startedAt = Date.now()
  /** When runs have started, in milliseconds since the start of the test. */
  const runs: number[] = []
  store.runSaga(function* noteRuns() {
    yield* thread(routineWatcherSaga)
    while (yield* take(BEGIN_SYNC)) runs.push(Date.now() - startedAt)
  })
  const task = store.runSaga(autoSyncTask)
  return { ...store, task, runs }
}

test.each([
  [1, 21_000],
  [3000, 21_000],
  [20_000, 31_000],
])('a change %d ms after the end of a run is synced at %d ms', async (pause, next) => {
  const { dispatch, runs } = start(true)
  await advanceTime(6000 + pause)
  dispatch(lazySync([UPLOAD_DVIRS]))
  await advanceTime(60_000)
  expect(runs).toEqual([5000, next])
})

test('a forced sync starts at once, and a second one joins it', async () => {
  const { dispatch, getState, runs } = start(true)
  await advanceTime(1000)
  const first = dispatch(forceSync())
  await advanceTime(500)
  const second = dispatch(forceSync([UPLOAD_DVIRS]))
  await advanceTime(1500)
  await Promise.all([first, second])
  expect(runs).toEqual([1000])
  expect(getState().sync.resources).toEqual([])

  exchange.error = new BackendError(BackendError.InternalError)
  const failing = dispatch(forceSync([UPLOAD_DVIRS]))
  await Promise.all([expect(failing).rejects.toBe(exchange.error), advanceTime(1000)])
})

test('resources without a connection are synced when the phone is online again', async () => {
  const { dispatch, runs } = start(true)
  exchange.error = new BackendError(BackendError.ConnectionFailed)
  await advanceTime(600_000)
  const setOnline = (isOnline: boolean) => dispatch({ type: SET_ONLINE_FLAG, isOnline })
  setOnline(true)
  setOnline(false)
  setOnline(true)
  exchange.error = null
  await advanceTime(100_000)
  expect(runs).toEqual([5000, 605_000])
})

test('everything is synced every 15 minutes, and a push message marks what it names', async () => {
  const { dispatch, getState, runs } = start()
  const notify = (data: object) =>
    dispatch(fcmMessageReceived(new FcmMessage({ data: data as Record<string, unknown> })))
  notify({ type: 'RESOURCES_CHANGED' })
  notify({ type: 'OTHER', resources: [{ type: 'Vehicle' }] })
  notify({ type: 'RESOURCES_CHANGED', resources: [{ type: 'Unheard-of' }] })
  expect(getState().sync.resources).toEqual([])
  notify({ type: 'RESOURCES_CHANGED', resources: [{ type: 'DVIR' }, { type: 'Driver' }] })
  expect(getState().sync.resources).toEqual([
    SyncResources.DOWNLOAD_USER_DVIRS,
    SyncResources.DOWNLOAD_VEHICLE_DVIRS,
    SyncResources.DOWNLOAD_DRIVER_PROFILE,
  ])
  await advanceTime(2_000_000)
  expect(runs).toEqual([5000, 905_000, 1_811_000])
})

test('a forced sync fails at the logout, and none starts without a driver', async () => {
  const { dispatch, getState, runSaga, task } = start(true)
  await advanceTime(5500)
  const forced = dispatch(forceSync())
  runSaga(interrupt, task)
  await expect(forced).rejects.toThrow('The driver has logged out.')
  expect(getState().sync.isSyncing).toBe(false)
  await expect(dispatch(forceSync())).rejects.toThrow('Only a driver who is logged in')
})
