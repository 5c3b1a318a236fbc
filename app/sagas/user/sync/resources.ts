import {
  BEGIN_WAITING,
  beginSync,
  END_EXCHANGE,
  END_WAITING,
  endSync,
  forceSyncRoutine,
  markResourcesSynced,
  needsSync,
  retrySync,
} from 'app/actions/sync'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { all, getServices, isInterrupt, put, rethrowInterrupt } from 'app/core/tasks'
import { affectsAllRequests, BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { crashReporter } from 'app/platform/crashReporter'
import { isBackingOff } from 'app/reducers/sync'
import type { State } from 'app/types'
import { endsRun } from './attempt'
import { hasUnfinishedLogout } from './driverProfile'
import { downloadHandlers, uploadHandlers } from './handlers'
import { isAwaited, waitForTurn, watchWaiters, withDependencies, yieldToWaiters } from './turns'

const {
  DOWNLOAD_DRIVER_PROFILE,
  DOWNLOAD_USER_DVIRS,
  DOWNLOAD_VEHICLE_DVIRS,
  DOWNLOAD_VEHICLES,
  UPLOAD_RAW_DATA,
  UPLOAD_VEHICLES,
} = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

const maxPasses = 4

/** Returns true if a sync includes the resource. */
type Choice = (name: string) => boolean

/**
 * The driver doesn't need these to get to the dashboard, so the first run after the login syncs
 * them.
 */
const laterResources: readonly string[] = [
  DOWNLOAD_VEHICLES,
  DOWNLOAD_USER_DVIRS,
  DOWNLOAD_VEHICLE_DVIRS,
  UPLOAD_RAW_DATA,
  UPLOAD_VEHICLES,
]

/** Downloads and uploads every marked resource. `state.sync` then shows whether that has failed. */
export function* runSync({ overwrite = false } = {}) {
  const { getState } = yield* getServices()
  const isDue: Choice = name => !isAwaited(getState(), name) && !isForLater(getState(), name)
  yield* put(beginSync())
  let failure: Error | null = null
  try {
    do {
      yield* syncPasses(isDue, overwrite)
      // The run also waits for syncs that callers have requested, unless they take long.
      while (yield* watchWaiters());
    } while (getState().sync.resources.some(isDue))
  } catch (error) {
    failure = toError(error)
    report(failure)
  }
  yield* put(endSync(failure))
  rethrowInterrupt(failure)
  // This answers all callers that requested a run, including those that joined this one.
  yield* put(failure ? forceSyncRoutine.failure(failure) : forceSyncRoutine.success())
}

/**
 * Syncs some resources alongside a run, for a caller that is waiting for them. Fails only if they
 * do.
 */
export function* exchangeFirst(resources: readonly string[], signal?: AbortSignal) {
  const { getState } = yield* getServices()
  const names = withDependencies(resources)
  yield* put({ type: BEGIN_WAITING, resources: names, now: Temporal.Now.instant(), signal })
  try {
    yield* waitForTurn(names)
    const { sync } = getState()
    const now = Temporal.Now.instant()
    const failed = sync.failedResources.filter(name => !isBackingOff(sync, name, now))
    // Mark them only now. Otherwise, earlier callers would sync them, too.
    yield* put(needsSync([...resources, ...failed.filter(name => names.includes(name))]))
    yield* syncPasses((name: string) => names.includes(name))
  } catch (error) {
    report(toError(error))
    throw error
  } finally {
    yield* put({ type: END_WAITING, resources: names })
  }
}

function report(failure: Error) {
  logger.warn(`caught error while performing resource sync, error=${describeError(failure)}`)
  const { ConnectionFailed, DriverLockError } = BackendError
  const isExpected =
    isInterrupt(failure) || BackendError.matchesCode(failure, ConnectionFailed, DriverLockError)
  if (!isExpected) crashReporter.captureException(failure)
}

/** The result of syncing a resource. */
interface Outcome {
  name: string
  failure?: Error
}

/**
 * Syncs the chosen resources. Repeats this while any of them is marked, because syncing a resource
 * may mark others. If a resource fails, throws its error at the end.
 */
function* syncPasses(isMeant: Choice, overwrite = false) {
  const { getState } = yield* getServices()
  if (!getState().app.isOnline) {
    logger.debug('app is offline, aborting sync early')
    throw new BackendError(BackendError.ConnectionFailed)
  }
  const getPending = () => getState().sync.resources.filter(isMeant)
  logger.debug(`beginning sync, overwrite=${overwrite}, resources=${getPending()}`)
  const outcomes: Outcome[] = []
  for (let pass = 1; ; pass++) {
    outcomes.push(...(yield* downloadResources(isMeant, overwrite)))
    outcomes.push(...(yield* uploadResources(isMeant)))

    const pending = getPending()
    if (pending.length === 0) {
      logger.debug('completing sync, no more pending resources')
      const failed = outcomes.find(({ failure }) => failure)
      if (failed) throw failed.failure
      return
    }
    if (pass === maxPasses) {
      throw new Error(
        `unable to resolve sync issues after ${pass} iterations, pendingResources=${pending}, counts=${countRepeated(outcomes)}`,
      )
    }
    logger.debug(
      `continuing sync, resources were added during operation, pendingResources=${pending}`,
    )
  }
}

function countRepeated(outcomes: readonly Outcome[]) {
  const counts: Record<string, number> = {}
  for (const { name } of outcomes) counts[name] = (counts[name] ?? 0) + 1
  const repeated = Object.entries(counts).filter(([, count]) => count > 1)
  return repeated.map(([name, count]) => `${name}(${count})`)
}

/**
 * Runs the downloads one after the other, because each may need an earlier one or mark a later one.
 */
function* downloadResources(isMeant: Choice, overwrite: boolean) {
  logger.trace('downloading resource updates')
  const outcomes: Outcome[] = []
  for (const [name, handler] of downloadHandlers) {
    const outcome = yield* work(name, isMeant, () => handler(overwrite))
    if (!outcome) continue
    if (yield* endsRun(outcome.failure)) throw outcome.failure
    outcomes.push(outcome)
  }
  logger.trace('done downloading resource updates')
  return outcomes
}

/** Runs the uploads in parallel. If one fails, the others still finish. */
function* uploadResources(isMeant: Choice) {
  const { getState } = yield* getServices()
  const names = getState().sync.resources.filter(name => name in uploadHandlers)
  const worked = yield* all(names.map(name => work(name, isMeant, uploadHandlers[name])))
  const outcomes = worked.filter(outcome => outcome !== null)
  const fatal = outcomes.find(({ failure }) => affectsAllRequests(failure))
  if (fatal) throw fatal.failure
  return outcomes
}

/** Syncs a resource if it is marked. If that fails, it is synced again in a later run. */
function* work(name: string, isMeant: Choice, handler: () => Generator<unknown, unknown>) {
  const { getState } = yield* getServices()
  const isPending = () => getState().sync.resources.includes(name) && isMeant(name)
  if (isPending()) yield* yieldToWaiters(name)
  if (!isPending()) return null
  const outcome: Outcome = { name }
  logger.trace(`exchanging resource=${name}`)
  // Clear the mark before the sync, so that a change during the sync sets it again.
  yield* put(markResourcesSynced([name]))
  try {
    yield* handler()
  } catch (thrown) {
    rethrowInterrupt(thrown)
    const failure = isReleaseOpen(getState(), thrown)
      ? new BackendError(BackendError.ConnectionFailed)
      : toError(thrown)
    logger.debug(`caught error=${failure.name} for resource=${name}, message=${failure.message}`)
    yield* put(retrySync([name], affectsAllRequests(failure) ? 'cutOff' : 'failed'))
    outcome.failure = failure
  } finally {
    yield* put({ type: END_EXCHANGE, resource: name })
  }
  return outcome
}

/**
 * Returns true if a canceled logout may have released the driver. Only the profile download takes
 * the driver back or shows who has the driver, and its response can get lost.
 */
const isReleaseOpen = (state: State, error: unknown) =>
  BackendError.matchesCode(error, BackendError.DriverLockError) &&
  state.sync.isAutomatic &&
  state.sync.failedResources.includes(DOWNLOAD_DRIVER_PROFILE) &&
  hasUnfinishedLogout(state)

const isForLater = ({ user }: State, name: string) =>
  user !== null && !user.isLoggedIn && laterResources.includes(name)
