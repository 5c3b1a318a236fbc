import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { createRoutine } from 'app/core/store'
import { affectsAllRequests, BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import type { AsyncAction } from 'app/types'
import {
  ADD_SYNC_RESOURCES,
  BEGIN_SYNC,
  CANCEL_SYNC,
  END_SYNC,
  MARK_RESOURCES_SYNCED,
  RETRY_SYNC_RESOURCES,
  type RetryReason,
  SET_AUTO_SYNC,
} from './types'

export * from './types'

const logger = getLogger('app.actions.sync')

interface ManualSyncOptions {
  /** If left out, all resources are synced. */
  resources?: readonly string[]
  /** True if the backend's data replaces the data on the phone. */
  overwrite?: boolean
}

/** Thrown when the driver cancels the wait for the backend. */
export class SyncCanceled extends Error {}

/** Resolves when the sync that it starts or joins has finished. */
export const forceSyncRoutine = createRoutine('sync/FORCE_SYNC_ROUTINE')
/** Resolves when these resources have been synced. */
export const exchangeRoutine =
  createRoutine<[resources: readonly string[], signal?: AbortSignal]>('sync/EXCHANGE_ROUTINE')
export const manualSyncRoutine = createRoutine<[options: ManualSyncOptions]>(
  'sync/MANUAL_SYNC_ROUTINE',
)

/** Marks resources to be synced. A sync that is already running includes them. */
export const needsSync = (resources: readonly string[] = Object.values(SyncResources)) => ({
  type: ADD_SYNC_RESOURCES,
  resources,
  lazy: false,
})

/** Marks resources for the next sync. A sync that is already running continues without them. */
export const lazySync = (resources: readonly string[]) => ({
  type: ADD_SYNC_RESOURCES,
  resources,
  lazy: true,
})

/** Marks resources that couldn't be synced for the next sync, without starting one. */
export const retrySync = (resources: readonly string[], reason: RetryReason) => ({
  type: RETRY_SYNC_RESOURCES,
  resources,
  reason,
  now: Temporal.Now.instant(),
})

/** Clears the marks of resources that are about to be synced. */
export const markResourcesSynced = (resources: readonly string[]) => ({
  type: MARK_RESOURCES_SYNCED,
  resources,
})

export const beginSync = () => ({ type: BEGIN_SYNC, now: Temporal.Now.instant() })
export const endSync = (error: Error | null) => ({
  type: END_SYNC,
  now: Temporal.Now.instant(),
  error,
})

export const cancelSync = () => ({ type: CANCEL_SYNC })

/** Sets whether syncs start automatically. */
export const setAutoSync = (isAutomatic: boolean) => ({ type: SET_AUTO_SYNC, isAutomatic })

/**
 * Syncs immediately, and throws if the sync fails. If `resources` are given, waits only for those.
 * Abort `signal` when the result is no longer needed.
 */
export const forceSync =
  (resources: readonly string[] = [], signal?: AbortSignal): AsyncAction =>
  async ({ dispatch, getState }) => {
    logger.debug(`triggering a force sync of resources=${resources}`)
    const { isAutomatic, isSyncing, lazyResources } = getState().sync
    const hasList = resources.length > 0
    try {
      if (hasList && isAutomatic) return await dispatch(exchangeRoutine(resources, signal))
      dispatch(needsSync(hasList ? resources : lazyResources))
      assert(
        isAutomatic || isSyncing,
        'Only a driver who is logged in to an account can synchronize.',
      )
      await dispatch(forceSyncRoutine())
    } finally {
      logger.debug('force sync finished')
    }
  }

/** Syncs while no driver is logged in, before the login or after the logout. */
export const manualSync =
  (options: ManualSyncOptions = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    logger.debug('triggering a manual sync')
    assert(!getState().sync.isSyncing, 'cannot manually sync while an auto sync is in progress')
    try {
      await dispatch(manualSyncRoutine(options))
    } finally {
      logger.debug('manual sync finished')
    }
  }

/**
 * Syncs during a login. If the backend refuses something, the driver can still log in, as long as
 * the profile and logs are there.
 */
export const syncForLogin =
  (options: ManualSyncOptions = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    try {
      await dispatch(manualSync(options))
    } catch (error) {
      if (error instanceof SyncCanceled) throw error
      const { dailyLogs, sync, user } = getState()
      const { DOWNLOAD_CHANGE_REQUESTS, DOWNLOAD_DAILY_LOGS } = SyncResources
      // Without them, the driver would start a new profile or new logs next to those in the
      // backend.
      const hasLogs = dailyLogs.today || !sync.failedResources.includes(DOWNLOAD_DAILY_LOGS)
      const hasData = user?.version != null && hasLogs
      // If the connection was lost, the sync ended before its last download.
      const isCutOff = sync.resources.includes(DOWNLOAD_CHANGE_REQUESTS)
      const isOneAnswer =
        BackendError.matchesCode(error, BackendError.ConnectionFailed) && !isCutOff
      if (!hasData || (affectsAllRequests(error) && !isOneAnswer)) throw error
      logger.warn(`going on without all data, error=${describeError(error)}`)
    }
  }
