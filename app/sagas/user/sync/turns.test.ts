import { SET_ONLINE_FLAG } from 'app/actions/app/types'
import { forceSync, lazySync, needsSync } from 'app/actions/sync'
import { createDeferred } from 'app/core/async/Deferred'
import { routineWatcherSaga } from 'app/core/store'
import { type Body, call, interrupt, put } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { attempt } from './attempt'
import { autoSyncTask } from './auto'

/** What syncing each resource does in these tests. */
const exchange = vi.hoisted(() => ({ steps: {} as Record<string, (() => Body) | undefined> }))
vi.mock('./handlers', async importOriginal => {
  const real = await importOriginal<typeof import('./handlers')>()
  const replace = (name: string) => () => exchange.steps[name]?.() ?? []
  return {
    downloadHandlers: real.downloadHandlers.map(([name]) => [name, replace(name)]),
    uploadHandlers: Object.fromEntries(
      Object.keys(real.uploadHandlers).map(name => [name, replace(name)]),
    ),
  }
})

const {
  DOWNLOAD_CHANGE_REQUESTS,
  DOWNLOAD_DAILY_LOGS,
  DOWNLOAD_TRIP_WORKFLOWS,
  DOWNLOAD_VEHICLES,
  UPLOAD_DAILY_LOGS,
  UPLOAD_DOCUMENTS,
  UPLOAD_RAW_DATA,
  UPLOAD_REPORTS,
  UPLOAD_TRIP_WORKFLOW_EVENTS,
} = SyncResources

/** The parts that have started, and functions that end them. */
let begun: string[] = []
let ends: Record<string, () => void> = {}

beforeEach(() => {
  exchange.steps = {}
  begun = []
  ends = {}
})
afterEach(() => {
  vi.useRealTimers()
})

/** Simulates a sync, or a part of one, that lasts until `end` is called with its name. */
function* last(name: string) {
  const ended = createDeferred()
  begun.push(name)
  ends[name] = ended.resolve
  yield* call(() => ended.promise)
}

const lasts = (name: string) => () => last(name)

const inPieces = (resource: string, names: readonly string[]) =>
  function* goOn() {
    for (const name of names) yield* attempt(resource, name, lasts(name))
  }

/** Resolves when all tasks are waiting for something. */
const settle = () => new Promise(resolve => setImmediate(resolve))

async function end(name: string) {
  ends[name]()
  await settle()
}

/** Starts the automatic sync, with a run in progress for these resources. */
async function start(resources: readonly string[] = []) {
  const store = createAppStore({} as Services)
  store.dispatch({ type: SET_ONLINE_FLAG, isOnline: true })
  store.runSaga(routineWatcherSaga)
  const task = store.runSaga(autoSyncTask)
  store.dispatch(needsSync(resources))
  const run = store.dispatch(forceSync())
  await settle()
  return { ...store, run, task }
}

const idle = { isSyncing: false, underWay: [], waiters: [] }

test('waiting callers go first, and another part of the run follows whenever one has finished', async () => {
  exchange.steps[DOWNLOAD_VEHICLES] = inPieces(DOWNLOAD_VEHICLES, ['truck 1', 'truck 2', 'truck 3'])
  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = lasts('trips')
  exchange.steps[UPLOAD_REPORTS] = lasts('reports')
  const { dispatch, getState, run } = await start([DOWNLOAD_VEHICLES, UPLOAD_RAW_DATA])
  const trips = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  const reports = dispatch(forceSync([UPLOAD_REPORTS]))
  await settle()
  expect(begun).toEqual(['truck 1', 'trips', 'reports'])
  await end('truck 1')
  expect(begun).toHaveLength(3)

  await end('trips')
  await trips
  expect(begun.slice(3)).toEqual(['truck 2'])
  await end('truck 2')
  expect(begun).toHaveLength(4)

  await end('reports')
  await reports
  expect(begun.slice(4)).toEqual(['truck 3'])
  await end('truck 3')
  await run
  expect(getState().sync).toMatchObject({ ...idle, resources: [], failedResources: [] })
})

test('linked resources are synced one after the other, and again for each waiting caller', async () => {
  exchange.steps[DOWNLOAD_DAILY_LOGS] = lasts('download')
  exchange.steps[UPLOAD_DAILY_LOGS] = lasts('upload')
  exchange.steps[DOWNLOAD_CHANGE_REQUESTS] = lasts('requests')
  const { dispatch } = await start([UPLOAD_DAILY_LOGS])
  const first = dispatch(forceSync([UPLOAD_DAILY_LOGS]))
  const second = dispatch(forceSync([DOWNLOAD_CHANGE_REQUESTS, UPLOAD_DAILY_LOGS]))
  await settle()
  expect(begun).toEqual(['upload'])
  await end('upload')
  expect(begun).toEqual(['upload', 'upload'])
  // The backend has newer logs than the phone.
  dispatch(needsSync([DOWNLOAD_DAILY_LOGS, UPLOAD_DAILY_LOGS]))
  await end('upload')
  expect(begun.slice(2)).toEqual(['download'])
  await end('download')
  expect(begun.slice(3)).toEqual(['upload'])
  // An event that is recorded now is uploaded in the next run.
  dispatch(lazySync([UPLOAD_DAILY_LOGS]))
  await end('upload')
  await first
  expect(begun.slice(4)).toEqual(['requests'])
  await end('requests')
  await end('upload')
  await second
})

test('a later caller does not hold up an earlier one that waits for the same resource', async () => {
  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = lasts('trips')
  const { dispatch } = await start()
  const first = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await settle()
  const second = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await end('trips')
  await first
  await end('trips')
  await second
  expect(begun).toEqual(['trips', 'trips'])
})

test('a sync that stepped aside continues as soon as a caller waits for it', async () => {
  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = inPieces(DOWNLOAD_TRIP_WORKFLOWS, ['trip 1', 'trip 2'])
  exchange.steps[UPLOAD_DOCUMENTS] = lasts('photos')
  const { dispatch } = await start([DOWNLOAD_TRIP_WORKFLOWS])
  void dispatch(forceSync([UPLOAD_DOCUMENTS]))
  await end('trip 1')
  expect(begun).toEqual(['trip 1', 'photos'])
  const trips = dispatch(forceSync([UPLOAD_TRIP_WORKFLOW_EVENTS]))
  await settle()
  expect(begun.slice(2)).toEqual(['trip 2'])
  await end('trip 2')
  await trips
})

const fail = (code: string) => () => {
  throw new BackendError(code)
}

test('a waiting caller only gets failures of its own resources', async () => {
  const { InternalError } = BackendError
  exchange.steps[DOWNLOAD_VEHICLES] = lasts('trucks')
  exchange.steps[UPLOAD_REPORTS] = fail(InternalError)
  exchange.steps[UPLOAD_DAILY_LOGS] = () => put(needsSync([DOWNLOAD_DAILY_LOGS]))
  exchange.steps[DOWNLOAD_DAILY_LOGS] = fail(InternalError)
  const { dispatch, run } = await start([DOWNLOAD_VEHICLES, UPLOAD_REPORTS])
  await dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  for (const resource of [UPLOAD_REPORTS, UPLOAD_DAILY_LOGS]) {
    await expect(dispatch(forceSync([resource]))).rejects.toMatchObject({ code: InternalError })
  }
  await settle()
  ends.trucks()
  await run.catch(() => {})

  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = () => put(needsSync([DOWNLOAD_TRIP_WORKFLOWS]))
  const endless = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await expect(endless).rejects.toThrow('unable to resolve sync issues after 4 iterations')
  dispatch({ type: SET_ONLINE_FLAG, isOnline: false })
  const cutOff = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await expect(cutOff).rejects.toMatchObject({ code: BackendError.ConnectionFailed })
})

test('a lost connection ends the run, but not a sync that gets through', async () => {
  const { ConnectionFailed } = BackendError
  exchange.steps[DOWNLOAD_VEHICLES] = function* loseConnection() {
    yield* last('truck')
    throw new BackendError(ConnectionFailed)
  }
  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = lasts('trips')
  const { dispatch, getState, run } = await start([DOWNLOAD_VEHICLES])
  const trips = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  await settle()
  ends.truck()
  await expect(run).rejects.toMatchObject({ code: ConnectionFailed })
  await end('trips')
  await trips
  expect(getState().sync).toMatchObject({ ...idle, failedResources: [DOWNLOAD_VEHICLES] })
})

test('a resource left to a caller that waits long is synced soon afterward', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = lasts('trips')
  exchange.steps[UPLOAD_TRIP_WORKFLOW_EVENTS] = lasts('events')
  const { dispatch } = await start()
  const trips = dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS]))
  dispatch(needsSync([UPLOAD_TRIP_WORKFLOW_EVENTS]))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(begun).toEqual(['trips'])
  await end('trips')
  await trips
  await vi.advanceTimersByTimeAsync(15_000)
  expect(begun).toEqual(['trips', 'events'])
})

test('a logout ends everything that waits, even between two parts of a sync', async () => {
  exchange.steps[DOWNLOAD_VEHICLES] = inPieces(DOWNLOAD_VEHICLES, ['truck 1', 'truck 2'])
  exchange.steps[DOWNLOAD_TRIP_WORKFLOWS] = lasts('trips')
  const { dispatch, getState, run, runSaga, task } = await start([DOWNLOAD_VEHICLES])
  const waiting = [run, ...[1, 2].map(() => dispatch(forceSync([DOWNLOAD_TRIP_WORKFLOWS])))]
  await settle()
  await end('truck 1')
  const answers = Promise.allSettled(waiting)
  runSaga(interrupt, task)
  const reason = new Error('The driver has logged out.')
  expect(await answers).toEqual(waiting.map(() => ({ status: 'rejected', reason })))
  expect(getState().sync).toMatchObject(idle)
})
