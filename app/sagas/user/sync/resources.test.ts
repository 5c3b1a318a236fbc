import { SET_ONLINE_FLAG } from 'app/actions/app/types'
import { lazySync, needsSync, retrySync } from 'app/actions/sync'
import { type Body, put } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { startClock } from 'simulation/testing/clock'
import { beforeEach, expect, test, vi } from 'vitest'
import { runSync } from './resources'

/** What syncing each resource does in these tests. */
const exchange = vi.hoisted(() => ({
  steps: {} as Record<string, (() => Body) | undefined>,
  worked: [] as string[],
}))
vi.mock('./handlers', async importOriginal => {
  const real = await importOriginal<typeof import('./handlers')>()
  const replace = (name: string) =>
    function* handler() {
      exchange.worked.push(name)
      yield* exchange.steps[name]?.() ?? []
    }
  return {
    downloadHandlers: real.downloadHandlers.map(([name]) => [name, replace(name)]),
    uploadHandlers: Object.fromEntries(
      Object.keys(real.uploadHandlers).map(name => [name, replace(name)]),
    ),
  }
})

beforeEach(() => {
  exchange.steps = {}
  exchange.worked = []
})

const { UPLOAD_DAILY_LOGS, UPLOAD_DVIRS, UPLOAD_REPORTS, UPLOAD_VEHICLES } = SyncResources
const { DOWNLOAD_DAILY_LOGS, DOWNLOAD_VEHICLES, DOWNLOAD_CHANGE_REQUESTS, DOWNLOAD_DOCUMENTS } =
  SyncResources

const fail = (code: string) => () => {
  throw new BackendError(code)
}
const mark = (action: ReturnType<typeof needsSync>) =>
  function* marks() {
    yield* put(action)
  }

async function run(resources: readonly string[], { isOnline = true } = {}) {
  const store = createAppStore({} as Services)
  store.dispatch({ type: SET_ONLINE_FLAG, isOnline })
  store.dispatch(needsSync(resources))
  await store.runSaga(runSync).done
  const {
    lastSyncError,
    resources: pending,
    failedResources: failed,
    ...state
  } = store.getState().sync
  expect(state).toMatchObject({ isSyncing: false, lazyResources: [] })
  return {
    error: lastSyncError && 'code' in lastSyncError ? lastSyncError.code : lastSyncError,
    failed,
    pending,
    worked: exchange.worked,
  }
}

test('downloads run first and in order, and resources that they mark are synced in the same run', async () => {
  exchange.steps[DOWNLOAD_DAILY_LOGS] = mark(
    needsSync([DOWNLOAD_CHANGE_REQUESTS, UPLOAD_DAILY_LOGS]),
  )
  exchange.steps[DOWNLOAD_DOCUMENTS] = mark(needsSync([DOWNLOAD_VEHICLES]))
  exchange.steps[UPLOAD_DVIRS] = mark(lazySync([UPLOAD_REPORTS]))
  expect(await run([UPLOAD_DVIRS, DOWNLOAD_DOCUMENTS, DOWNLOAD_DAILY_LOGS])).toEqual({
    error: null,
    failed: [],
    pending: [UPLOAD_REPORTS],
    worked: [
      DOWNLOAD_DAILY_LOGS,
      DOWNLOAD_CHANGE_REQUESTS,
      DOWNLOAD_DOCUMENTS,
      UPLOAD_DVIRS,
      UPLOAD_DAILY_LOGS,
      DOWNLOAD_VEHICLES,
    ],
  })
})

const { ConnectionFailed, InternalError, ValidationError } = BackendError

test.each([
  {
    name: 'everything stays marked while offline',
    resources: [UPLOAD_DVIRS, DOWNLOAD_VEHICLES],
    isOnline: false,
    failures: {},
    outcome: {
      error: ConnectionFailed,
      worked: [],
      failed: [],
      pending: [UPLOAD_DVIRS, DOWNLOAD_VEHICLES],
    },
  },
  {
    name: 'a resource that fails does not stop the others',
    resources: [UPLOAD_DVIRS, UPLOAD_VEHICLES, DOWNLOAD_VEHICLES, DOWNLOAD_DAILY_LOGS],
    failures: { [DOWNLOAD_DAILY_LOGS]: InternalError, [UPLOAD_DVIRS]: ValidationError },
    outcome: {
      error: InternalError,
      worked: [DOWNLOAD_DAILY_LOGS, DOWNLOAD_VEHICLES, UPLOAD_DVIRS, UPLOAD_VEHICLES],
      failed: [DOWNLOAD_DAILY_LOGS, UPLOAD_DVIRS],
      pending: [],
    },
  },
  {
    name: 'a download that loses the connection leaves the rest for the next run',
    resources: [UPLOAD_DVIRS, DOWNLOAD_DOCUMENTS, DOWNLOAD_VEHICLES, DOWNLOAD_DAILY_LOGS],
    failures: { [DOWNLOAD_VEHICLES]: ConnectionFailed },
    outcome: {
      error: ConnectionFailed,
      worked: [DOWNLOAD_DAILY_LOGS, DOWNLOAD_VEHICLES],
      failed: [DOWNLOAD_VEHICLES],
      pending: [UPLOAD_DVIRS, DOWNLOAD_DOCUMENTS],
    },
  },
  {
    name: 'all uploads are tried, even if one loses the connection',
    resources: [UPLOAD_DVIRS, UPLOAD_VEHICLES, UPLOAD_REPORTS],
    failures: { [UPLOAD_DVIRS]: InternalError, [UPLOAD_VEHICLES]: ConnectionFailed },
    outcome: {
      error: ConnectionFailed,
      worked: [UPLOAD_DVIRS, UPLOAD_VEHICLES, UPLOAD_REPORTS],
      failed: [UPLOAD_DVIRS, UPLOAD_VEHICLES],
      pending: [],
    },
  },
])('$name', async ({ resources, isOnline, failures, outcome }) => {
  for (const [name, code] of Object.entries(failures)) exchange.steps[name] = fail(code)
  expect(await run(resources, { isOnline })).toEqual(outcome)
})

test('a resource that is refused again and again backs off', async () => {
  startClock('2024-01-15T14:00:00Z')
  exchange.steps[UPLOAD_DVIRS] = fail(ValidationError)
  exchange.steps[UPLOAD_VEHICLES] = fail(ConnectionFailed)
  const store = createAppStore({} as Services)
  store.dispatch({ type: SET_ONLINE_FLAG, isOnline: true })
  store.dispatch(needsSync([UPLOAD_DVIRS, UPLOAD_VEHICLES]))
  const runFor = async (minutes: number) => {
    exchange.worked = []
    for (let runs = 4 * minutes; runs > 0; runs--) {
      await store.runSaga(runSync).done
      vi.setSystemTime(Date.now() + 15_000)
    }
    return exchange.worked.filter(name => name === UPLOAD_DVIRS).length
  }
  expect(await runFor(10)).toBeLessThan(9)
  expect(exchange.worked.filter(name => name === UPLOAD_VEHICLES)).toHaveLength(40)
  expect(await runFor(60)).toBeOneOf([3, 4, 5])

  exchange.steps = {}
  expect(await runFor(15)).toBe(1)
  exchange.steps[UPLOAD_DVIRS] = fail(ValidationError)
  store.dispatch(needsSync([UPLOAD_DVIRS]))
  expect(await runFor(1)).toBe(3)

  // The clock was wrong, and is set back.
  await runFor(10)
  vi.setSystemTime('2024-01-13T14:00:00Z')
  expect(await runFor(10)).toBeGreaterThan(2)
  expect(await runFor(60)).toBeOneOf([3, 4, 5])

  // The connection is lost, and comes back.
  exchange.steps[UPLOAD_DVIRS] = fail(ConnectionFailed)
  store.dispatch(needsSync([UPLOAD_DVIRS]))
  expect(await runFor(1)).toBe(4)
  exchange.steps[UPLOAD_DVIRS] = fail(ValidationError)
  // Another resource marks this one in each run.
  exchange.steps[UPLOAD_VEHICLES] = function* asks() {
    yield* put(retrySync([UPLOAD_DVIRS, UPLOAD_VEHICLES], 'waiting'))
  }
  store.dispatch(needsSync([UPLOAD_VEHICLES]))
  expect(await runFor(60)).toBeOneOf([3, 4, 5])
  // One item is refused, and another one gets no response.
  exchange.steps[UPLOAD_DVIRS] = function* failTwice() {
    yield* put(retrySync([UPLOAD_DVIRS], 'failed'))
    throw new BackendError(ConnectionFailed)
  }
  expect(await runFor(60)).toBeOneOf([3, 4, 5])
})

test('a run gives up on a resource that marks itself again and again', async () => {
  exchange.steps[UPLOAD_DAILY_LOGS] = mark(needsSync([UPLOAD_DAILY_LOGS]))
  const { error, worked } = await run([UPLOAD_DAILY_LOGS, UPLOAD_DVIRS])
  expect(error).toMatchObject({
    message:
      'unable to resolve sync issues after 4 iterations, pendingResources=UPLOADS/DAILY_LOGS, counts=UPLOADS/DAILY_LOGS(4)',
  })
  expect(worked).toHaveLength(5)
})
