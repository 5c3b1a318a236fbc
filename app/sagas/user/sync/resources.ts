import {
  beginSync,
  endSync,
  forceSyncRoutine,
  lazySync,
  markResourcesSynced,
  retrySync,
} from 'app/actions/sync'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { all, call, getServices, isInterrupt, put, rethrowInterrupt } from 'app/core/tasks'
import { BackendError, concernsEverything } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { crashReporter } from 'app/platform/crashReporter'
import { endsRun } from './attempt'
import { downloadHandlers, uploadHandlers } from './handlers'

const {
  DOWNLOAD_USER_DVIRS,
  DOWNLOAD_VEHICLE_DVIRS,
  DOWNLOAD_VEHICLES,
  UPLOAD_RAW_DATA,
  UPLOAD_VEHICLES,
} = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

const maxPasses = 4

/** Nobody needs these to get to the dashboard, so the first run after the log-in exchanges them. */
const laterResources: readonly string[] = [
  DOWNLOAD_VEHICLES,
  DOWNLOAD_USER_DVIRS,
  DOWNLOAD_VEHICLE_DVIRS,
  UPLOAD_RAW_DATA,
  UPLOAD_VEHICLES,
]

/** Downloads and uploads every marked resource. `state.sync` then says whether that failed. */
export function* runSync({ overwrite = false } = {}) {
  const { getState } = yield* getServices()
  yield* put(beginSync())
  let failure: Error | null = null
  try {
    if (!getState().app.isOnline) {
      logger.debug('app is offline, aborting sync early')
      throw new BackendError(BackendError.ConnectionFailed)
    }
    yield* call(syncPasses, overwrite)
  } catch (error) {
    failure = toError(error)
    report(failure)
  }
  yield* put(endSync(failure))
  rethrowInterrupt(failure)
  // Answers all who have asked for a run, also those who did while this one was going on.
  yield* put(failure ? forceSyncRoutine.failure(failure) : forceSyncRoutine.success())
}

function report(failure: Error) {
  logger.warn(`caught error while performing resource sync, error=${describeError(failure)}`)
  const { ConnectionFailed, DriverLockError } = BackendError
  const isExpected =
    isInterrupt(failure) || BackendError.matchesCode(failure, ConnectionFailed, DriverLockError)
  if (!isExpected) crashReporter.captureException(failure)
}

/** What became of a resource. */
interface Outcome {
  name: string
  failure?: Error
}

/**
 * Exchanging a resource may mark others, so this goes on until none is marked. It fails at the end
 * if any resource has.
 */
function* syncPasses(overwrite: boolean) {
  const { getState } = yield* getServices()
  const { resources } = getState().sync
  logger.debug(`beginning sync, overwrite=${overwrite}, resources=${resources}`)
  const outcomes: Outcome[] = []
  for (let pass = 1; ; pass++) {
    outcomes.push(...(yield* call(downloadResources, overwrite)))
    outcomes.push(...(yield* call(uploadResources)))

    const pending = getState().sync.resources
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

/** One after the other: a download may need what an earlier one brought, or mark a later one. */
function* downloadResources(overwrite: boolean) {
  logger.trace('downloading resource updates')
  const outcomes: Outcome[] = []
  for (const [name, handler] of downloadHandlers) {
    const [isPending] = yield* call(takePendingResources, [name])
    if (!isPending) continue
    const outcome = yield* call(work, name, 'download', () => handler(overwrite))
    if (yield* call(endsRun, outcome.failure)) throw outcome.failure
    outcomes.push(outcome)
  }
  logger.trace('done downloading resource updates')
  return outcomes
}

/** All at the same time. When one fails, the others are still finished first. */
function* uploadResources() {
  const names = yield* call(takePendingResources, Object.keys(uploadHandlers))
  const outcomes = yield* all(names.map(name => work(name, 'upload', uploadHandlers[name])))
  const fatal = outcomes.find(({ failure }) => concernsEverything(failure))
  if (fatal) throw fatal.failure
  return outcomes
}

/** What fails is exchanged again in a later run. */
function* work(
  name: string,
  kind: 'download' | 'upload',
  handler: () => Generator<unknown, unknown>,
) {
  const outcome: Outcome = { name }
  logger.trace(`${kind}ing resource=${name}`)
  try {
    yield* call(handler)
  } catch (thrown) {
    rethrowInterrupt(thrown)
    const failure = toError(thrown)
    logger.debug(`caught error=${failure.name} during ${kind}, message=${failure.message}`)
    yield* put(retrySync([name], concernsEverything(failure) ? 'cutOff' : 'failed'))
    outcome.failure = failure
  }
  return outcome
}

/** Removes the marks before the exchange, so that a change during it marks the resource again. */
function* takePendingResources(names: readonly string[]) {
  const { getState } = yield* getServices()
  const { sync, user } = getState()
  const resources = sync.resources.filter(name => names.includes(name))
  if (resources.length > 0) yield* put(markResourcesSynced(resources))
  if (!user || user.isLoggedIn) return resources
  const later = resources.filter(name => laterResources.includes(name))
  if (later.length > 0) yield* put(lazySync(later))
  return resources.filter(name => !later.includes(name))
}
