/*
 * Starts the app in stages and decides how it ends. The root task initializes the services, runs
 * the setup functions in order and then starts the tasks they returned. An unhandled error in a
 * subtask goes to the error handler, which dispatches a crash; the main saga is waiting for that,
 * confirms it and kills the root task. An error thrown by the root task itself is stored as the
 * fatal error and reported.
 */
import { crash, crashRoutine, setFatalError, setLoadingState } from 'app/actions/app'
import { postStartupHook } from 'app/actions/debug'
import { initialize as initializeNavigation } from 'app/actions/ui/appNavigation'
import { Config } from 'app/core/Config'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { routineWatcherSaga } from 'app/core/store'
import {
  call,
  detach,
  getServices,
  join,
  kill,
  put,
  putResolve,
  race,
  rethrowInterrupt,
  setErrorHandler,
  type TaskHandle,
  take,
  thread,
} from 'app/core/tasks'
import { appFixersTask } from 'app/fixers/appFixersTask'
import { LoadingState } from 'app/models/LoadingState'
import { crashReporter } from 'app/platform/crashReporter'
import { appStateTask } from './appState'
import { databaseCheckSaga } from './databaseCheck'
import { initializeServices } from './initializeServices'
import { permissionsTask } from './permissions'
import { lifecycleTask } from './user/lifecycle'

const logger = getLogger('app.sagas.index')

/** Each function prepares a part of the app, and may return a task that then keeps running. */
export const setupSagas: (() => Generator<unknown, unknown>)[] = [
  appFixersTask,
  appStateTask,
  permissionsTask,
  lifecycleTask,
  databaseCheckSaga,
]

/** Runs the app until it ends or a task fails. A failure becomes the fatal error. */
export function* mainSaga() {
  // Started before the root task and killed only in the finally block, so it is there for routines
  // during startup and during a crash.
  const watcher = yield* thread(routineWatcherSaga)
  yield* detach(watcher)

  let root: TaskHandle | undefined
  yield* setErrorHandler(function* stopAll(error: unknown) {
    const { name, message } = toError(error)
    logger.warn(
      `caught unhandled error=${name} message=${message} in subthread, killing the main task`,
    )
    // Before the root task exists there is nothing to stop, so the error counts as not handled.
    if (!root) return false
    try {
      // Waits for the crash routine to settle. A rejection is dropped, because the error has
      // already been logged above.
      yield* putResolve(crash(error))
    } catch (crashed) {
      rethrowInterrupt(crashed)
    }
    return true
  })

  try {
    root = yield* thread(rootSaga)
    // Ends when the root task finishes or when a crash has been confirmed, whichever comes first.
    yield* race({ crash: waitForCrash(root), root: join(root) })
  } catch (thrown) {
    rethrowInterrupt(thrown)
    const error = toError(thrown)
    yield* put(setFatalError(error))
    logger.error(`caught unhandled error=${describeError(error)}, stack=${error.stack}`)
    crashReporter.captureException(error)
  } finally {
    yield* kill(watcher)
  }
}

function* waitForCrash(root: TaskHandle) {
  yield* take(crashRoutine.TRIGGER)
  // Confirm before stopping, because the task that delivers the confirmation ends with the root
  // task.
  yield* put(crashRoutine.success())
  yield* kill(root)
}

function* rootSaga() {
  logger.info('---- APP STARTING ----')
  // Has to come first, because the identity logged next is read from it.
  yield* call(SystemInfo.initialize)
  logIdentity()

  yield* put(setLoadingState(LoadingState.INIT_SERVICES))
  yield* call(initializeServices, yield* getServices())

  yield* put(setLoadingState(LoadingState.INIT_SAGAS))
  const longRunning: unknown[] = []
  // Each setup finishes before the next one begins, so a later one can build on state that an
  // earlier one has restored.
  for (const setUp of setupSagas) longRunning.push(yield* setUp())
  yield* putResolve(initializeNavigation())

  yield* put(setLoadingState(LoadingState.RUNNING))
  logger.debug('executing post startup hooks')
  if (Config.DEBUG) yield* putResolve(postStartupHook())
  // Setups that returned no function have nothing left to run and are skipped.
  for (const task of longRunning)
    if (typeof task === 'function') yield* thread(task as () => unknown)
}

function logIdentity() {
  logger.info(`appBundleId=${SystemInfo.appBundleId}`)
  logger.info(`appVersion=${SystemInfo.appVersion} (${SystemInfo.appBuildNumber})`)
  logger.info(`hardwareId=${SystemInfo.hardwareId}`)
  logger.info(`deviceUniqueId=${SystemInfo.uniqueId}`)
  logger.info(`userAgent=${SystemInfo.userAgent}`)
}
