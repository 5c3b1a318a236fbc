import { ADD_SYNC_RESOURCES, type needsSync } from 'app/actions/sync'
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
  {
    [ADD_SYNC_RESOURCES]: (state, { resources, lazy }: ReturnType<typeof needsSync>) => {
      if (!lazy || !state.isSyncing)
        return { ...state, resources: [...new Set([...state.resources, ...resources])] }
      const fresh = resources.filter(name => !state.resources.includes(name))
      return { ...state, lazyResources: [...new Set([...state.lazyResources, ...fresh])] }
    },
  },
  { resources: [], lazyResources: [], lastSyncError: null, lastSyncTime: null, isSyncing: false },
)
