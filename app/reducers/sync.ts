import {
  ADD_SYNC_RESOURCES,
  BEGIN_SYNC,
  BEGIN_WAITING,
  END_EXCHANGE,
  END_SYNC,
  END_WAITING,
  MARK_RESOURCES_SYNCED,
  RETRY_SYNC_RESOURCES,
  SET_AUTO_SYNC,
} from 'app/actions/sync/types'
import { pick } from 'app/core/pick'
import { on } from 'app/core/store'
import { isBefore } from 'app/core/time/instant'
import { createDriverReducer } from './createDriverReducer'

type Resources = readonly string[]

export interface SyncState {
  /** Resources to sync, in the order in which they were marked. */
  resources: Resources
  /** Resources that were marked during a run. They join `resources` when it ends. */
  lazyResources: Resources
  /**
   * Resources that weren't synced, or only in part. They join `resources` when a run starts, unless
   * they are backing off.
   */
  failedResources: Resources
  /** When each resource failed, for those that fail even though there is a connection. */
  failures: Readonly<Record<string, Failure>>
  /** Resources that are being synced now. */
  underWay: Resources
  /** Callers that wait only for certain resources, in the order in which they came. */
  waiters: readonly Waiter[]
  lastSyncError: Error | null
  /** When the last run ended, or the current one started. */
  lastSyncTime: Temporal.Instant | null
  isSyncing: boolean
  /** True if runs start automatically. */
  isAutomatic: boolean
}

interface Waiter {
  resources: Resources
  since: Temporal.Instant
  signal?: AbortSignal
}

interface Failure {
  first: Temporal.Instant
  last: Temporal.Instant
}

/** The longest time to back off, because everything is synced this often anyway. */
const maxRetryDelayMs = 15 * 60_000

/**
 * Returns true if a refused resource is backing off. While the truck drives, there is a run every
 * few seconds, and each refusal would cost the driver money. So the resource waits for as long as
 * it has been failing.
 */
export function isBackingOff({ failures }: SyncState, name: string, now: Temporal.Instant) {
  if (!failures[name]) return false
  const { first, last } = failures[name]
  // A clock that was ahead may have been corrected since.
  if (isBefore(now, last)) return false
  const retryDelayMs = Math.min(last.epochMilliseconds - first.epochMilliseconds, maxRetryDelayMs)
  return now.epochMilliseconds < last.epochMilliseconds + retryDelayMs
}

export const syncReducer = createDriverReducer<SyncState>(
  [
    on(ADD_SYNC_RESOURCES, (state, { resources, lazy }) =>
      lazy
        ? markForNextRun(state, resources)
        : { ...state, resources: join(state.resources, resources) },
    ),
    on(RETRY_SYNC_RESOURCES, (state, { resources, reason, now }) => ({
      ...state,
      failedResources: join(state.failedResources, resources),
      failures:
        reason === 'failed'
          ? noteFailures(state.failures, resources, now)
          : reason === 'cutOff'
            ? endRetryDelays(state, resources)
            : state.failures,
    })),
    on(MARK_RESOURCES_SYNCED, (state, { resources }) => ({
      ...state,
      resources: without(state.resources, resources),
      lazyResources: without(state.lazyResources, resources),
      failedResources: without(state.failedResources, resources),
      underWay: join(state.underWay, resources),
    })),
    on(END_EXCHANGE, (state, { resource }) => ({
      ...state,
      underWay: without(state.underWay, [resource]),
    })),
    on(BEGIN_WAITING, (state, { resources, now: since, signal }) => ({
      ...state,
      waiters: [...state.waiters, { resources, since, signal }],
    })),
    on(END_WAITING, (state, { resources }) => ({
      ...state,
      waiters: state.waiters.filter(waiter => waiter.resources !== resources),
    })),
    on(BEGIN_SYNC, (state, { now }) => {
      const resting = state.failedResources.filter(name => isBackingOff(state, name, now))
      return {
        ...state,
        isSyncing: true,
        lastSyncTime: now,
        lastSyncError: null,
        resources: join(state.resources, without(state.failedResources, resting)),
        failedResources: resting,
      }
    }),
    on(END_SYNC, (state, { now, error }) => ({
      ...state,
      isSyncing: false,
      lastSyncTime: now,
      lastSyncError: error,
      resources: join(state.resources, state.lazyResources),
      lazyResources: [],
      failures: pick(state.failures, state.failedResources),
    })),
    on(SET_AUTO_SYNC, (state, { isAutomatic }) => ({ ...state, isAutomatic })),
  ],
  {
    resources: [],
    lazyResources: [],
    failedResources: [],
    failures: {},
    underWay: [],
    waiters: [],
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

function noteFailures(known: SyncState['failures'], names: Resources, now: Temporal.Instant) {
  const findFirst = ({ first }: Failure = { first: now, last: now }) =>
    isBefore(now, first) ? now : first
  const failures = names.map(name => [name, { first: findFirst(known[name]), last: now }])
  return { ...known, ...Object.fromEntries(failures) }
}

/**
 * Stops backing off, because the connection was lost. If a resource is refused again, it waits for
 * as long as before. Resources that this run has refused keep waiting.
 */
function endRetryDelays({ failures, lastSyncTime }: SyncState, names: Resources) {
  const rested = names.filter(
    name => failures[name] && isBefore(failures[name].last, lastSyncTime!),
  )
  const ended = rested.map(name => [name, { ...failures[name], last: failures[name].first }])
  return { ...failures, ...Object.fromEntries(ended) }
}

const without = (names: Resources, others: Resources) =>
  names.filter(name => !others.includes(name))

const join = (known: Resources, more: Resources) => [...new Set([...known, ...more])]
