import { SyncResources } from 'app/models/syncResources'
import type { AsyncAction } from 'app/types'

export const ADD_SYNC_RESOURCES = 'sync/ADD_SYNC_RESOURCES'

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

/** The place to synchronise at once; so far it only marks. */
export const forceSync =
  (resources: readonly string[] = []): AsyncAction =>
  async ({ dispatch }) => {
    if (resources.length > 0) dispatch(needsSync(resources))
  }

interface ManualSyncOptions {
  resources?: readonly string[]
  /** What the back-end has replaces what the phone has. */
  overwrite?: boolean
}

/** The place to synchronise while no driver is logged in; so far it only marks. */
export const manualSync =
  ({ resources }: ManualSyncOptions = {}): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(needsSync(resources))
  }
