import { actionType } from 'app/core/store'

/** Ends what the driver waits for, at a log-in or a log-out. */
export const CANCEL_SYNC = actionType('sync/CANCEL_SYNC')
export const ADD_SYNC_RESOURCES = actionType<{ resources: readonly string[]; lazy: boolean }>(
  'sync/ADD_SYNC_RESOURCES',
)
/**
 * What fails although there is a connection rests first, for as long as it has failed by then. A lost
 * connection ends such a rest; what waits for something else keeps it.
 */
export type RetryReason = 'failed' | 'cutOff' | 'waiting'
export const RETRY_SYNC_RESOURCES = actionType<{
  resources: readonly string[]
  reason: RetryReason
  now: Temporal.Instant
}>('sync/RETRY_SYNC_RESOURCES')
export const MARK_RESOURCES_SYNCED = actionType<{ resources: readonly string[] }>(
  'sync/MARK_RESOURCES_SYNCED',
)
export const END_EXCHANGE = actionType<{ resource: string }>('sync/END_EXCHANGE')
/** Somebody waits for these, and for nothing else. The exchange outlasts the wait that `signal` ends. */
export const BEGIN_WAITING = actionType<{
  resources: readonly string[]
  now: Temporal.Instant
  signal?: AbortSignal
}>('sync/BEGIN_WAITING')
export const END_WAITING = actionType<{ resources: readonly string[] }>('sync/END_WAITING')
export const BEGIN_SYNC = actionType<{ now: Temporal.Instant }>('sync/BEGIN_SYNC')
export const END_SYNC = actionType<{ now: Temporal.Instant; error: Error | null }>('sync/END_SYNC')
export const SET_AUTO_SYNC = actionType<{ isAutomatic: boolean }>('sync/SET_AUTO_SYNC')
