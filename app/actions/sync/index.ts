import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { createRoutine } from 'app/core/store'
import { BackendError, concernsEverything } from 'app/models/BackendError'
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
  /** All of them when left out. */
  resources?: readonly string[]
  /** What the back-end has replaces what the phone has. */
  overwrite?: boolean
}

/** The driver did not want to wait for the back-end. */
export class SyncCancelled extends Error {}

/** Answered when the run that it starts or joins has ended. */
export const forceSyncRoutine = createRoutine('sync/FORCE_SYNC_ROUTINE')
/** Answered when these resources have been exchanged. */
export const exchangeRoutine =
  createRoutine<[resources: readonly string[], signal?: AbortSignal]>('sync/EXCHANGE_ROUTINE')
export const manualSyncRoutine = createRoutine<[options: ManualSyncOptions]>(
  'sync/MANUAL_SYNC_ROUTINE',
)

/** Marks resources for the synchronisation, also for one that is running. */
export const needsSync = (resources: readonly string[] = Object.values(SyncResources)) => ({
  type: ADD_SYNC_RESOURCES,
  resources,
  lazy: false,
})

/** Marks resources for the next synchronisation; one that is running goes on without them. */
export const lazySync = (resources: readonly string[]) => ({
  type: ADD_SYNC_RESOURCES,
  resources,
  lazy: true,
})

/** Marks what was not exchanged for the next synchronisation, but does not start one. */
export const retrySync = (resources: readonly string[], reason: RetryReason) => ({
  type: RETRY_SYNC_RESOURCES,
  resources,
  reason,
  now: Temporal.Now.instant(),
})

/** Removes the marks of resources that are about to be exchanged. */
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

/** Tells whether runs start by themselves. */
export const setAutoSync = (isAutomatic: boolean) => ({ type: SET_AUTO_SYNC, isAutomatic })

/**
 * Synchronises at once, and fails if that does. With a list, nothing else is waited for, and `signal` tells
 * when nobody waits any more.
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

/** Synchronises while no driver is logged in: before, or after. */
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

/** The same for a driver on the way in, whom nothing that the back-end refuses may keep out. */
export const syncForLogin =
  (options: ManualSyncOptions = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    try {
      await dispatch(manualSync(options))
    } catch (error) {
      if (error instanceof SyncCancelled) throw error
      const { dailyLogs, sync, user } = getState()
      const { DOWNLOAD_CHANGE_REQUESTS, DOWNLOAD_DAILY_LOGS } = SyncResources
      // Without a profile or logs the driver would begin new ones beside the back-end's.
      const hasLogs = dailyLogs.today || !sync.failedResources.includes(DOWNLOAD_DAILY_LOGS)
      const hasData = user?.version != null && hasLogs
      // With a lost connection the run has ended before its last download.
      const isCutOff = sync.resources.includes(DOWNLOAD_CHANGE_REQUESTS)
      const isOneAnswer =
        BackendError.matchesCode(error, BackendError.ConnectionFailed) && !isCutOff
      if (!hasData || (concernsEverything(error) && !isOneAnswer)) throw error
      logger.warn(`going on without all data, error=${describeError(error)}`)
    }
  }
