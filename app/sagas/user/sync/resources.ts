import {
  beginSync,
  endSync,
  forceSyncRoutine,
  markResourcesSynced,
  retryAtNextSync,
} from 'app/actions/sync'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { all, call, getServices, isInterrupt, put, rethrowInterrupt } from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { crashReporter } from 'app/platform/crashReporter'
import { downloadHandlers, uploadHandlers } from './handlers'

const logger = getLogger('app.sagas.user.sync.resources')

const maxPasses = 4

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

/** Exchanging a resource may mark others, so this goes on until none is marked. */
function* syncPasses(overwrite: boolean) {
  const { getState } = yield* getServices()
  const { resources } = getState().sync
  logger.debug(`beginning sync, overwrite=${overwrite}, resources=${resources}`)
  const counts: Record<string, number> = {}
  for (let pass = 1; ; pass++) {
    const downloaded = yield* call(downloadResources, overwrite)
    const uploaded = yield* call(uploadResources)
    for (const name of [...downloaded, ...uploaded]) counts[name] = (counts[name] ?? 0) + 1

    const pending = getState().sync.resources
    if (pending.length === 0) {
      logger.debug('completing sync, no more pending resources')
      return
    }
    if (pass === maxPasses) {
      const repeated = Object.entries(counts).filter(([, count]) => count > 1)
      throw new Error(
        `unable to resolve sync issues after ${pass} iterations, pendingResources=${pending}, counts=${repeated.map(([name, count]) => `${name}(${count})`)}`,
      )
    }
    logger.debug(
      `continuing sync, resources were added during operation, pendingResources=${pending}`,
    )
  }
}

/** One after the other: a download may need what an earlier one brought, or mark a later one. */
function* downloadResources(overwrite: boolean) {
  logger.trace('downloading resource updates')
  const worked: string[] = []
  for (const [name, handler] of downloadHandlers) {
    const [isPending] = yield* call(takePendingResources, [name])
    if (!isPending) continue
    worked.push(name)
    if (handler) yield* call(work, name, () => handler(overwrite))
  }
  logger.trace('done downloading resource updates')
  return worked
}

/** All at the same time. When one fails, the others are still finished first. */
function* uploadResources() {
  const names = yield* call(takePendingResources, Object.keys(uploadHandlers))
  const failures = yield* all(names.map(name => upload(name)))
  const [first] = failures.filter(failure => failure !== undefined)
  if (first) throw first
  return names
}

function* upload(name: string) {
  const handler = uploadHandlers[name]
  if (!handler) return undefined
  logger.trace(`uploading resource=${name}`)
  try {
    yield* call(work, name, handler)
    return undefined
  } catch (thrown) {
    rethrowInterrupt(thrown)
    const error = toError(thrown)
    logger.debug(`caught error=${error.name} during upload, message=${error.message}`)
    return error
  }
}

function* work(name: string, handler: () => Generator<unknown, unknown>) {
  try {
    yield* call(handler)
  } catch (error) {
    if (BackendError.matchesCode(error, BackendError.ConnectionFailed)) {
      yield* put(retryAtNextSync([name]))
    }
    throw error
  }
}

/** Removes the marks before the exchange, so that a change during it marks the resource again. */
function* takePendingResources(names: readonly string[]) {
  const { getState } = yield* getServices()
  const resources = getState().sync.resources.filter(name => names.includes(name))
  if (resources.length > 0) yield* put(markResourcesSynced(resources))
  return resources
}
