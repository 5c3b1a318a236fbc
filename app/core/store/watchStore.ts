/*
 * Turns a store's bare notifications into calls that carry the old and new value of one selection.
 * The last value seen is kept between notifications and compared shallowly, so a selector may
 * build a new array or plain object each time. The value at the start isn't reported.
 */
import type { Action } from './createReducer'

export interface StoreChange<T> {
  slice: T
  prevSlice: T
  stopWatching: () => void
}

interface WatchedStore<S> {
  getState: () => S
  subscribe: (listener: () => void) => () => void
  dispatch: (action: never) => unknown
}

/**
 * Calls `onChange` after each dispatch that changed the selected value. If `onChange` returns an
 * action, dispatches it.
 */
export function watchStore<S, T>(
  store: WatchedStore<S>,
  selector: (state: S) => T,
  onChange: (change: StoreChange<T>) => unknown,
): () => void {
  let current = selector(store.getState())
  const stopWatching = store.subscribe(() => {
    const slice = selector(store.getState())
    if (isShallowEqual(slice, current)) return
    const prevSlice = current
    // Must happen before `onChange`: a dispatch in there can run this listener again, which would
    // report the same change twice.
    current = slice
    const result = onChange({ slice, prevSlice, stopWatching })
    if (isAction(result)) store.dispatch(result as never)
  })
  return stopWatching
}

function isShallowEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (!isPlain(a) || !isPlain(b)) return false
  const keys = Object.keys(a)
  return (
    keys.length === Object.keys(b).length &&
    keys.every(key => Object.hasOwn(b, key) && Object.is(a[key], b[key]))
  )
}

/**
 * Other objects, such as maps and class instances, are compared by identity only.
 */
function isPlain(value: unknown): value is Record<string, unknown> {
  if (Array.isArray(value)) return true
  return (
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
  )
}

function isAction(value: unknown): value is Action | (() => unknown) {
  return (
    typeof value === 'function' || (typeof value === 'object' && value !== null && 'type' in value)
  )
}
