import { BEGIN_WAITING, END_EXCHANGE, END_WAITING } from 'app/actions/sync'
import { delay, getServices, race, take } from 'app/core/tasks'
import { SyncResources } from 'app/models/syncResources'
import type { State } from 'app/types'

const {
  DOWNLOAD_CHANGE_REQUESTS,
  DOWNLOAD_DAILY_LOGS,
  DOWNLOAD_DOCUMENT_SCHEMES,
  DOWNLOAD_DOCUMENTS,
  DOWNLOAD_DRIVER_PROFILE,
  DOWNLOAD_TRIP_WORKFLOWS,
  DOWNLOAD_USER_DVIRS,
  DOWNLOAD_VEHICLE_DVIRS,
  DOWNLOAD_VEHICLES,
  UPLOAD_DAILY_LOGS,
  UPLOAD_DOCUMENTS,
  UPLOAD_DRIVER_PROFILE,
  UPLOAD_DVIRS,
  UPLOAD_TRIP_WORKFLOW_EVENTS,
  UPLOAD_VEHICLES,
} = SyncResources

/** How long a waiting caller may hold up other resources. */
const maxWaitMs = 15_000

/**
 * The resource that each resource depends on. It is synced first if it is marked, too, and never at
 * the same time.
 */
const dependencies: Readonly<Record<string, string | undefined>> = {
  [UPLOAD_DRIVER_PROFILE]: DOWNLOAD_DRIVER_PROFILE,
  // The profile download takes back a driver who was released by a canceled logout. Otherwise,
  // another phone would seem to have the logs.
  [DOWNLOAD_DAILY_LOGS]: DOWNLOAD_DRIVER_PROFILE,
  [DOWNLOAD_CHANGE_REQUESTS]: DOWNLOAD_DAILY_LOGS,
  [UPLOAD_DAILY_LOGS]: DOWNLOAD_DAILY_LOGS,
  [UPLOAD_VEHICLES]: DOWNLOAD_VEHICLES,
  [DOWNLOAD_VEHICLE_DVIRS]: DOWNLOAD_USER_DVIRS,
  [UPLOAD_DVIRS]: DOWNLOAD_USER_DVIRS,
  [UPLOAD_TRIP_WORKFLOW_EVENTS]: DOWNLOAD_TRIP_WORKFLOWS,
  [DOWNLOAD_DOCUMENTS]: DOWNLOAD_DOCUMENT_SCHEMES,
  [UPLOAD_DOCUMENTS]: DOWNLOAD_DOCUMENTS,
}

const getChain = (name: string | undefined): string[] =>
  name ? [name, ...getChain(dependencies[name])] : []

export const withDependencies = (names: readonly string[]) => [...new Set(names.flatMap(getChain))]

const areLinked = (names: readonly string[], others: readonly string[]) =>
  names.some(name => others.some(other => getChain(other).at(-1) === getChain(name).at(-1)))

/** Returns true if a waiting caller syncs this resource, or one that it is linked to. */
export const isAwaited = ({ sync }: State, name: string) =>
  sync.waiters.some(({ resources }) => areLinked(resources, [name]))

/**
 * Lets waiting callers go first, between two parts of a sync that no caller waits for. Whenever a
 * caller stops waiting, the next part may run, so that nothing is put off forever.
 */
export function* yieldToWaiters(name: string) {
  const { getState } = yield* getServices()
  while (!isAwaited(getState(), name)) {
    const change = yield* watchWaiters()
    if (change?.type !== BEGIN_WAITING) return
  }
}

/**
 * Waits until a caller starts or stops waiting. Returns undefined if there is none, or if it takes
 * too long.
 */
export function* watchWaiters() {
  const { getState } = yield* getServices()
  const { waiters } = getState().sync
  const last = Math.max(...waiters.map(({ since }) => since.epochMilliseconds))
  // The phone's clock may have been changed since.
  const remainingMs = Math.min(last + maxWaitMs - Date.now(), maxWaitMs)
  if (remainingMs <= 0) return undefined
  const change = take([BEGIN_WAITING, END_WAITING])
  return (yield* race({ change, isTooLong: delay(remainingMs) })).change
}

/** Waits until no linked resource is being synced, or awaited by an earlier caller. */
export function* waitForTurn(resources: readonly string[]) {
  const { getState } = yield* getServices()
  while (true) {
    const { underWay, waiters } = getState().sync
    const index = waiters.findIndex(waiter => waiter.resources === resources)
    const earlier = waiters.slice(0, index).flatMap(waiter => waiter.resources)
    if (!areLinked(resources, [...underWay, ...earlier])) return
    yield* take([END_EXCHANGE, END_WAITING])
  }
}
