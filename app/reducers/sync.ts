import {
  ADD_SYNC_RESOURCES,
  BEGIN_SYNC,
  END_SYNC,
  MARK_RESOURCES_SYNCED,
  RETRY_SYNC_RESOURCES,
  SET_AUTO_SYNC,
} from 'app/actions/sync/types'
import { on } from 'app/core/store'
import { createDriverReducer } from './createDriverReducer'

type Resources = readonly string[]

export interface SyncState {
  /** What waits to be synchronised, in the order in which it was marked. */
  resources: Resources
  /** Marked during a run; they join `resources` when it ends. */
  lazyResources: Resources
  /** Not exchanged, or not all of it; they join `resources` when the next run begins. */
  failedResources: Resources
  lastSyncError: Error | null
  /** When the last run ended, or the present one began. */
  lastSyncTime: Temporal.Instant | null
  isSyncing: boolean
  /** Whether runs start by themselves. */
  isAutomatic: boolean
}

export const syncReducer = createDriverReducer<SyncState>(
  [
    on(ADD_SYNC_RESOURCES, (state, { resources, lazy }) =>
      lazy
        ? markForNextRun(state, resources)
        : { ...state, resources: join(state.resources, resources) },
    ),
    on(RETRY_SYNC_RESOURCES, (state, { resources }) => ({
      ...state,
      failedResources: join(state.failedResources, resources),
    })),
    on(MARK_RESOURCES_SYNCED, (state, { resources }) => ({
      ...state,
      resources: state.resources.filter(name => !resources.includes(name)),
      lazyResources: state.lazyResources.filter(name => !resources.includes(name)),
    })),
    on(BEGIN_SYNC, (state, { now }) => ({
      ...state,
      isSyncing: true,
      lastSyncTime: now,
      lastSyncError: null,
      resources: join(state.resources, state.failedResources),
      failedResources: [],
    })),
    on(END_SYNC, (state, { now, error }) => ({
      ...state,
      isSyncing: false,
      lastSyncTime: now,
      lastSyncError: error,
      resources: join(state.resources, state.lazyResources),
      lazyResources: [],
    })),
    on(SET_AUTO_SYNC, (state, { isAutomatic }) => ({ ...state, isAutomatic })),
  ],
  {
    resources: [],
    lazyResources: [],
    failedResources: [],
    lastSyncError: null,
    lastSyncTime: null,
    isSyncing: false,
    isAutomatic: false,
  },
)

function markForNextRun(state: SyncState, names: Resources): SyncState {
  if (!state.isSyncing) return { ...state, resources: join(state.resources, names) }
  const fresh = names.filter(name => !state.resources.includes(name))
  return { ...state, lazyResources: join(state.lazyResources, fresh) }
}

const join = (known: Resources, more: Resources) => [...new Set([...known, ...more])]
