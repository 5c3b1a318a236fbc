import { createDriverReducer } from './createDriverReducer'

export interface SyncState {
  /** What waits to be synchronised, in the order in which it was marked. */
  resources: readonly string[]
  /** Marked during a run; they join `resources` when it ends. */
  lazyResources: readonly string[]
  lastSyncError: Error | null
  lastSyncTime: Temporal.Instant | null
  isSyncing: boolean
}

export const syncReducer = createDriverReducer<SyncState>(
  {},
  { resources: [], lazyResources: [], lastSyncError: null, lastSyncTime: null, isSyncing: false },
)
