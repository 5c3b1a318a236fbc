import { REMOTE_MESSAGE_RECEIVED, SET_ONLINE_FLAG } from 'app/actions/app/types'
import { disconnect, SET_AUTOCONNECT_FLAG } from 'app/actions/device'
import {
  ADD_SYNC_RESOURCES,
  BEGIN_WAITING,
  END_SYNC,
  END_WAITING,
  exchangeRoutine,
  forceSyncRoutine,
  needsSync,
  setAutoSync,
} from 'app/actions/sync'
import { forceLogoutImmediately } from 'app/actions/ui/appNavigation'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { actionType } from 'app/core/store'
import {
  actionChannel,
  type Channel,
  delay,
  flush,
  getServices,
  put,
  putResolve,
  race,
  rethrowInterrupt,
  take,
  takeEvery,
  thread,
} from 'app/core/tasks'
import { BackendError } from 'app/models/BackendError'
import { markFromNotice } from './notices'
import { exchangeFirst, runSync } from './resources'

const logger = getLogger('app.sagas.user.sync.auto')

interface Trigger {
  reason: string
  /** True if a caller is waiting for the run. */
  force: boolean
}

const TRIGGER_SYNC = actionType<Trigger>('sync/TRIGGER_SYNC')

const minDebounceMs = 5000
const debounceMs = 15_000
const periodMs = 900_000
/** How long a forced logout waits for the end of a drive to be saved. */
const maxSavingMs = 5000

/** Syncs automatically while a driver with an account is logged in. */
export function* autoSyncTask() {
  const { getState } = yield* getServices()
  const triggers = yield* actionChannel(TRIGGER_SYNC)
  yield* put(setAutoSync(true))
  try {
    yield* thread(watchPendingResources)
    yield* thread(watchConnectivity)
    yield* thread(syncPeriodically)
    yield* takeEvery(REMOTE_MESSAGE_RECEIVED, markFromNotice)
    yield* takeEvery([forceSyncRoutine.TRIGGER, BEGIN_WAITING], startForcedRun)
    yield* takeEvery(exchangeRoutine.TRIGGER, exchangeAwaited)
    while (true) {
      const { force, reason } = yield* take(triggers)
      if (!force) {
        logger.debug(`detected sync, debouncing before start, reason="${reason}"`)
        const wait = delay(getDebounceMs(getState().sync.lastSyncTime))
        yield* race({ wait, forced: takeForced(triggers) })
      }
      yield* waitForEndOfRun()
      logger.trace('flushing any pending sync')
      yield* flush(triggers)
      yield* runSync()
      yield* heedLockOut(getState().sync.lastSyncError)
    }
  } finally {
    yield* put(setAutoSync(false))
    const reason = new Error('The driver has logged out.')
    yield* put(forceSyncRoutine.failure(reason))
    yield* put(exchangeRoutine.failure(reason))
  }
}

function* exchangeAwaited(trigger: ReturnType<typeof exchangeRoutine.trigger>) {
  try {
    yield* exchangeFirst(...trigger.payload)
    yield* put(exchangeRoutine.success(undefined, trigger))
  } catch (error) {
    rethrowInterrupt(error)
    yield* put(exchangeRoutine.failure(error, trigger))
    yield* heedLockOut(error)
  }
}

/**
 * Logs the driver out if the backend no longer accepts the driver on this phone. That ends these
 * tasks, too. If the phone's storage is full, the logout fails, and the next run tries again.
 */
function* heedLockOut(error: unknown) {
  if (!isLockedOut(error)) return
  logger.warn('received error with driver credentials, forcing logout')
  try {
    const isElsewhere = BackendError.matchesCode(error, BackendError.DriverLockError)
    if (isElsewhere) yield* race({ end: endConnection(), timeout: delay(maxSavingMs) })
    yield* putResolve(forceLogoutImmediately({ isElsewhere }))
  } catch (thrown) {
    rethrowInterrupt(thrown)
    logger.error(`failed to log out, error=${describeError(thrown)}`)
  }
}

/**
 * Disconnects the module, which ends a drive in the log. The other phone can only guess that end,
 * and the driver's next login here corrects the guess.
 */
function* endConnection() {
  const { getState } = yield* getServices()
  const { connectedTo, lostDevice } = getState().device
  // If the connection was lost, the log still waits for the phone to reconnect.
  const module = connectedTo ?? lostDevice
  if (module) yield* putResolve(disconnect(module))
  while (getState().device.autoConnectFlags.teardown) yield* take(SET_AUTOCONNECT_FLAG)
}

/**
 * Returns how long to wait before a run, so that changes in quick succession are synced together.
 */
function getDebounceMs(lastSyncTime: Temporal.Instant | null) {
  if (!lastSyncTime) return minDebounceMs
  const dueMs = lastSyncTime.epochMilliseconds + debounceMs - Date.now()
  // The phone's clock may have been changed since.
  return Math.min(Math.max(dueMs, minDebounceMs), debounceMs)
}

function* takeForced(triggers: Channel<Trigger>) {
  while (!(yield* take(triggers)).force);
}

const isLockedOut = (error: unknown) =>
  BackendError.matchesCode(
    error,
    BackendError.DriverLockError,
    BackendError.InvalidClientCredentials,
  )

function* triggerSync(reason: string, force = false) {
  logger.trace(`triggering a sync, reason="${reason}", force=${force}`)
  yield* put({ type: TRIGGER_SYNC, reason, force })
}

function* waitForEndOfRun() {
  const { getState } = yield* getServices()
  while (getState().sync.isSyncing) yield* take(END_SYNC)
}

function* watchPendingResources() {
  const { getState } = yield* getServices()
  while (true) {
    yield* waitForEndOfRun()
    if (getState().sync.resources.length > 0) yield* triggerSync('sync resources changed')
    yield* take([ADD_SYNC_RESOURCES, END_WAITING])
  }
}

function* watchConnectivity() {
  const { getState } = yield* getServices()
  let wasOnline = getState().app.isOnline
  while (true) {
    const { isOnline } = yield* take(SET_ONLINE_FLAG)
    if (isOnline && !wasOnline) yield* triggerSync('app came online')
    wasOnline = isOnline
  }
}

function* syncPeriodically() {
  while (true) {
    yield* delay(periodMs)
    yield* waitForEndOfRun()
    logger.debug('scheduling a full periodic sync')
    yield* put(needsSync())
    yield* take(END_SYNC)
  }
}

function* startForcedRun() {
  const { getState } = yield* getServices()
  if (getState().sync.isSyncing) logger.trace('force is joining active sync')
  else yield* triggerSync('force sync', true)
}
