/**
 * For work that several may want at the same time: whoever asks for the same while it is going on waits
 * for its result. `owner` is the service that the keys belong to.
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
