/**
 * Returns a function that shares work between callers. A caller that asks for a key while its work
 * is running gets the same result. `owner` is the service that the keys belong to.
 */
export function shareWork<Key, Result>() {
  const running = new WeakMap<object, Map<Key, Promise<Result>>>()
  return (owner: object, key: Key, work: () => Promise<Result>) => {
    const own = running.get(owner) ?? new Map<Key, Promise<Result>>()
    running.set(owner, own)
    const result = own.get(key) ?? work().finally(() => own.delete(key))
    own.set(key, result)
    return result
  }
}
