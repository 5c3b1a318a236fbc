import { actionType } from 'app/core/store'

/** Cancels the sync that the driver is waiting for, at a login or logout. */
export const CANCEL_SYNC = actionType('sync/CANCEL_SYNC')
export const ADD_SYNC_RESOURCES = actionType<{ resources: readonly string[]; lazy: boolean }>(
  'sync/ADD_SYNC_RESOURCES',
)
/**
 * Why a resource is retried. "failed" means that it failed although the phone is online, so it
 * backs off for as long as it has been failing. "cutOff" means that the connection was lost, which
 * ends the backoff. "waiting" means that it waits for something else, which leaves the backoff as
 * it is.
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
/**
 * A caller is waiting for these resources only. Their sync continues even if `signal` ends the
 * wait.
 */
export const BEGIN_WAITING = actionType<{
  resources: readonly string[]
  now: Temporal.Instant
  signal?: AbortSignal
}>('sync/BEGIN_WAITING')
export const END_WAITING = actionType<{ resources: readonly string[] }>('sync/END_WAITING')
export const BEGIN_SYNC = actionType<{ now: Temporal.Instant }>('sync/BEGIN_SYNC')
export const END_SYNC = actionType<{ now: Temporal.Instant; error: Error | null }>('sync/END_SYNC')
export const SET_AUTO_SYNC = actionType<{ isAutomatic: boolean }>('sync/SET_AUTO_SYNC')
